import { delegatedGrant, type ModulePolicyMap, opensModule, type Role, roleModulePermissions } from '@/domain'
import type { TeamMemberDetail } from './queries'

/** Everything that a role may do while nothing was chosen for it. */
export const roleDefaultGrants = (modules: ModulePolicyMap | undefined, role: Role): string[] =>
  roleModulePermissions(modules, role).flatMap(({ key, actions }) =>
    actions.map((action) => delegatedGrant(key, action)),
  )

type Rights = Pick<TeamMemberDetail, 'role' | 'rolePermissions' | 'delegatedPermissions' | 'agentChatEnabled'>

/** The grants that an edit of this member starts from. */
export function startingGrants(
  { role, rolePermissions, delegatedPermissions, agentChatEnabled }: Rights,
  roleMode: boolean,
  modules: ModulePolicyMap | undefined,
): string[] {
  if (!roleMode) return delegatedPermissions ?? []
  const hidden = agentChatEnabled === false ? 'inbox:view' : null
  return rolePermissions ?? roleDefaultGrants(modules, role).filter((grant) => grant !== hidden)
}

/** Asked before somebody gets a list of rights with which no page opens. */
export const askWhenNothingOpens = (grants: readonly string[] | undefined) =>
  grants && !grants.some((grant) => opensModule(grants, grant.split(':')[0] ?? ''))
    ? {
        title: 'Nothing can be opened',
        message: 'With these permissions no module of the workspace opens.',
        yes: 'Continue',
        no: 'Cancel',
      }
    : undefined
