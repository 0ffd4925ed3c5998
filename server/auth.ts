import {
  canUseBrokerChat,
  type DelegatedAction,
  hasAdminAccess,
  hasDelegatedAccess,
  isBrokerRole,
  mayUseModule,
} from '@/domain'
import type { Session, SessionUser } from '@/session/store'
import type { Ctx, Server } from './context'
import { forbidden, unauthorized } from './errors'
import type { AuthSession, Tokens, User } from './seed/accounts'
import type { World } from './state'

const ACCESS_TOKEN_LIFE = 15 * 60_000

export type FirmUser = User & { firmId: string }

/** The signed-in user, or 401. */
export function signedIn(c: Ctx): User {
  if (!c.var.user) throw unauthorized()
  return c.var.user
}

/** A member of a broker firm who may do every named action on the module, or 401/403. */
export function firmMember(c: Ctx, module?: string, ...actions: DelegatedAction[]): FirmUser {
  const user = signedIn(c)
  if (!isBrokerRole(user.role) || !user.firmId) throw forbidden()
  const isOpen = !module || mayUseModule(module, user, c.var.modules)
  if (module && !(isOpen && hasDelegatedAccess(user, module, ...actions))) throw forbidden()
  return user as FirmUser
}

/** The same for an admin's work, which agents never do. */
export function firmAdmin(c: Ctx, module: string, ...actions: DelegatedAction[]): FirmUser {
  const user = firmMember(c, module, ...actions)
  if (!hasAdminAccess(user, module, ...actions)) throw forbidden()
  return user
}

/** The same for the firm's conversations, which may be closed to an agent whatever the rights are. */
export function inboxMember(c: Ctx, ...actions: DelegatedAction[]): FirmUser {
  const user = firmMember(c, 'inbox', 'view', ...actions)
  if (!canUseBrokerChat(user)) throw forbidden()
  return user
}

/** One role of these, or 401/403. */
export function withRole(c: Ctx, ...roles: User['role'][]): User {
  const user = signedIn(c)
  if (!roles.includes(user.role)) throw forbidden()
  return user
}

/** The user as the app reads it. */
export function sessionUser(world: World, user: User): SessionUser {
  const firm = world.firms.find((each) => each.id === user.firmId)
  const { id, name, email, phone, avatarUrl, role, rolePermissions, delegatedPermissions, agentChatEnabled } =
    user
  return {
    id,
    name,
    email,
    phone,
    avatarUrl,
    role,
    agentChatEnabled,
    ...(rolePermissions && { rolePermissions }),
    ...(delegatedPermissions && { delegatedPermissions }),
    emailVerified: true,
    organizationId: user.firmId,
    organization: firm ? { id: firm.id, name: firm.name, slug: firm.slug, onboarded: firm.onboarded } : null,
  }
}

const newTokens = (): Tokens => ({
  accessToken: `at_${crypto.randomUUID()}`,
  accessExpiresAt: Date.now() + ACCESS_TOKEN_LIFE,
  refreshToken: `rt_${crypto.randomUUID()}`,
})

const sessionReply = (world: World, session: AuthSession, user: User): Session => ({
  accessToken: session.accessToken,
  refreshToken: session.refreshToken,
  user: sessionUser(world, user),
})

/** Signs a device in; the reply of every successful sign-in. */
export function openSession(world: World, user: User, device: Pick<AuthSession, 'userAgent' | 'ip'>) {
  const now = new Date().toISOString()
  const session: AuthSession = {
    id: crypto.randomUUID(),
    userId: user.id,
    ...newTokens(),
    ...device,
    lastUsedAt: now,
  }
  world.sessions.push(session)
  user.lastLoginAt = now
  return sessionReply(world, session, user)
}

/** A device by one of its tokens. Those before end with the first use of the new ones: the device has got them. */
function deviceWith(world: World, kind: 'accessToken' | 'refreshToken', token: string) {
  for (const session of world.sessions) {
    if (session[kind] === token) session.previous = undefined
    const tokens = [session, session.previous].find((each) => each?.[kind] === token)
    if (tokens) return { session, tokens, user: activeUser(world, session.userId) }
  }
  return {}
}

/** New tokens for a device. */
export function rotateSession(world: World, refreshToken: string) {
  const { session, tokens, user } = deviceWith(world, 'refreshToken', refreshToken)
  if (!session || !user) throw unauthorized()
  const { accessToken, accessExpiresAt } = tokens
  Object.assign(session, newTokens(), { previous: { accessToken, accessExpiresAt, refreshToken } })
  return sessionReply(world, session, user)
}

export const activeUser = (world: World, id: string | undefined) =>
  world.users.find((user) => user.id === id && user.status === 'ACTIVE')

/** Who an access token speaks for, or nothing when it is unknown, expired or revoked. */
export function authenticate(world: World, token = '') {
  const { session, tokens, user } = deviceWith(world, 'accessToken', token)
  if (!session || !user || tokens.accessExpiresAt <= Date.now()) return
  session.lastUsedAt = new Date().toISOString()
  return { session, user }
}

/** Ends a device's sign-in and tells it. */
export function revokeSession({ world, emit }: Server, session: AuthSession) {
  world.sessions = world.sessions.filter((each) => each !== session)
  emit({ sessionId: session.id }, 'session.revoked')
}

/** Ends the sign-in on all devices of a person. */
export function signOut(server: Server, userId: string) {
  for (const session of server.world.sessions) if (session.userId === userId) revokeSession(server, session)
}
