import { decideRoute } from '@/domain'
import { useAuth } from './auth'
import { useConfig, useFlag } from './config'

/** Tells whether a page is open to the person, for what leads to it. A visitor counts as a customer: they sign in first. */
export function useMayOpen(): (route: string) => boolean {
  const { user } = useAuth()
  const { modules } = useConfig()
  const referrals = useFlag('referrals')
  const config = { modules, referrals, comparison: false, loaded: true, error: null }
  return (route) => {
    const path = route.replace(/^\/\(\w+\)|\?.*$/gs, '')
    return decideRoute(path, user ?? { role: 'USER' }, config).show === 'screen'
  }
}
