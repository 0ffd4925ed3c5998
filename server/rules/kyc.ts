import type { KycDocument } from '@/domain'
import type { Ctx } from '../context'
import { mediaUrl } from '../media'
import type { KycPaper } from '../seed/kyc'
import type { World } from '../state'

/** A member's identity documents from their latest submission. */
export const currentPapers = (world: World, userId: string) =>
  world.kycPapers.filter((paper) => paper.userId === userId && paper.isCurrent)

export const paperReply = (c: Ctx, { id, docType, docNumber, fileUrl }: KycPaper): KycDocument => ({
  id,
  docType,
  docNumber,
  fileUrl: mediaUrl(c, fileUrl),
})

/** The field with a member's identity documents, to spread into replies about members. */
export const kycOfMember = (c: Ctx, world: World, userId: string) => ({
  kycDocuments: currentPapers(world, userId).map((paper) => paperReply(c, paper)),
})
