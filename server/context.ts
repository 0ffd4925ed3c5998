import type { HttpBindings } from '@hono/node-server'
import type { Context, Hono } from 'hono'
import type { AuthSession, User } from './seed/accounts'
import type { World } from './state'

export interface Variables {
  /** Set when the request carries a valid access token. */
  user?: User
  session?: AuthSession
  /** Which modules are open to whom. */
  modules: World['config']['modules']
}
export type Env = { Bindings: HttpBindings; Variables: Variables }
/** Takes the calls of a route family: `api.get('/leads/:id', (c) => …)`. */
export type Api = Pick<Hono<Env>, 'get' | 'post' | 'put' | 'patch' | 'delete'>
export type Ctx = Context<Env>

/** Who receives a realtime event; nothing named: everyone who is connected. */
export interface Audience {
  userId?: string
  firmId?: string
  sessionId?: string
}

/** What a route family gets besides the API it adds its calls to. */
export interface Server {
  /** All data. The object stays the same when the state is reset; what it holds is replaced. */
  world: World
  emit(to: Audience, event: string, payload?: unknown): void
  /** Does work some seconds from now, as a real service would; a reset forgets it. */
  later(seconds: number, work: () => void): void
  /** A line for the person at the terminal; silent in tests. */
  print(line: string): void
}

export type RouteFamily = (api: Api, server: Server) => void
