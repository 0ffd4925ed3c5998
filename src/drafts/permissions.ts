import { type GrantHolder, hasDelegatedAccess } from '@/domain'
import { authStore } from '@/session/store'
import { LOCAL_MUTATION_KINDS, type LocalMutationKind } from './store'

type Grants = Parameters<typeof hasDelegatedAccess> extends [unknown, ...infer Rest] ? Rest : never

/** What a sub-broker admin sends with which grants; the sets add up. */
const SUB_ADMIN_KINDS: { grants: Grants; kinds: LocalMutationKind[] }[] = [
  {
    grants: ['inventory', 'create'],
    kinds: ['PROPERTY_CREATE', 'PROPERTY_SURVEY_PHOTO', 'PROPERTY_SURVEY_PHONE'],
  },
  { grants: ['inventory', 'edit'], kinds: ['PROPERTY_EDIT', 'PROPERTY_PHOTO'] },
  { grants: ['inventory', 'publish'], kinds: ['PUBLIC_PUBLISH'] },
  { grants: ['leads', 'view', 'create'], kinds: ['REQUIREMENT_CREATE'] },
  { grants: ['leads', 'view', 'edit'], kinds: ['REQUIREMENT_EDIT'] },
]

/** The kinds of rows that the synchronisation sends for this user. */
export function sendableKinds(user: GrantHolder | null | undefined): LocalMutationKind[] {
  switch (user?.role) {
    case 'BROKER_ADMIN':
    case 'BROKER_AGENT':
      return [...LOCAL_MUTATION_KINDS]
    case 'SUB_BROKER_ADMIN':
      return SUB_ADMIN_KINDS.flatMap(({ grants, kinds }) =>
        hasDelegatedAccess(user, ...grants) ? kinds : [],
      )
    case 'PROPERTY_OWNER':
      return ['OWNER_PROPERTY_CREATE', 'OWNER_PROPERTY_EDIT']
    default:
      return []
  }
}

/** Called before anything is stored: a row that may not be sent would wait on the phone for ever. */
export function assertMaySend(kind: LocalMutationKind): void {
  if (!sendableKinds(authStore.get()?.user).includes(kind))
    throw new Error('Ask your Broker Admin for permission to use this action.')
}
