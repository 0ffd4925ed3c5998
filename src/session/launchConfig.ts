import type { AppConfig, ModulePolicyMap } from '@/domain'

/** What the server publishes to every app at start, signed in or not. */
export interface LaunchConfig {
  app: AppConfig
  flags: Record<string, boolean>
  integrations: Record<string, unknown>
  apiVersion: string
  modules?: ModulePolicyMap
}
