import { z } from 'zod'
import { IMPORT_CHUNK_BYTES, IMPORT_MAX_BYTES, inventoryMonthSchema } from '@/domain'
import { type FirmUser, firmMember } from '../auth'
import { body } from '../body'
import type { Ctx, RouteFamily } from '../context'
import { invalid, notFound } from '../errors'
import { storedFile } from '../media'
import { assertCurrent, ofFirm, recognised } from '../records'
import type { ImportBatch, SourceUpload } from '../seed/inventory'

const placing = {
  groupName: z.string().max(200).optional(),
  target: z.string().max(40).optional(),
  directoryMonth: inventoryMonthSchema.optional(),
}

const textSchema = z.object({
  sourceType: z.string().min(1),
  rawText: z.string().min(1).max(100_000),
  ...placing,
})

const manifestSchema = z.object({
  clientKey: z.string().min(1).max(200),
  fileName: z.string().min(1),
  contentType: z.enum(['application/zip', 'text/plain', 'image/jpeg', 'image/png', 'image/webp']),
  totalBytes: z.int().min(1).max(IMPORT_MAX_BYTES),
  sourceType: z.enum(['IMAGE', 'CHAT_EXPORT']),
  ...placing,
  registerSessionId: z.string().optional(),
  registerPageNo: z.int().min(1).optional(),
  registerSector: z.string().optional(),
  registerFolderId: z.string().optional(),
})

const reviewSchema = z.object({
  entities: z.array(z.record(z.string(), z.unknown())),
  ignore: z.boolean().optional(),
  expectedUpdatedAt: z.string(),
  destination: z.enum(['INVENTORY', 'SURVEY', 'REQUIREMENT']).optional(),
})

const uploadReply = ({ id, receivedBytes, chunks, batchId }: SourceUpload) => ({
  id,
  receivedBytes,
  chunkBytes: IMPORT_CHUNK_BYTES,
  nextIndex: chunks.length,
  batchId,
})

export const importRoutes: RouteFamily = (api, { world }) => {
  const addBatch = (user: FirmUser, source: Partial<ImportBatch> & Pick<ImportBatch, 'sourceType'>) => {
    const batch: ImportBatch = {
      id: crypto.randomUUID(),
      firmId: user.firmId,
      createdById: user.id,
      status: 'PENDING',
      createdAt: new Date().toISOString(),
      entries: [],
      ...source,
    }
    world.imports.unshift(batch)
    return batch
  }

  const ownUpload = (c: Ctx, id: string) => {
    const user = firmMember(c, 'inventory', 'create')
    const upload = world.sourceUploads.find((each) => each.id === id && each.userId === user.id)
    if (!upload) throw notFound('Upload')
    return { user, upload }
  }

  api.post('/imports/uploads', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const manifest = await body(c, manifestSchema)
    const known = world.sourceUploads.find(
      (each) => each.userId === user.id && each.manifest.clientKey === manifest.clientKey,
    )
    if (known) return c.json(uploadReply(known))
    const upload = { id: crypto.randomUUID(), userId: user.id, manifest, chunks: [], receivedBytes: 0 }
    world.sourceUploads.push(upload)
    return c.json(uploadReply(upload))
  })

  api.post('/imports/uploads/:id/chunks/:index', async (c) => {
    const { upload } = ownUpload(c, c.req.param('id'))
    const { data } = await body(c, z.object({ data: z.base64() }))
    const index = Number(c.req.param('index'))
    if (index > upload.chunks.length) throw invalid('A part of the source is missing')
    if (index === upload.chunks.length) {
      const chunk = new Uint8Array(Buffer.from(data, 'base64'))
      if (!chunk.length || upload.receivedBytes + chunk.length > upload.manifest.totalBytes) {
        throw invalid('The source does not have the announced size')
      }
      upload.chunks.push(chunk)
      upload.receivedBytes += chunk.length
    }
    return c.json(uploadReply(upload))
  })

  api.post('/imports/uploads/:id/complete', (c) => {
    const { user, upload } = ownUpload(c, c.req.param('id'))
    const { manifest, receivedBytes, chunks } = upload
    if (receivedBytes !== manifest.totalBytes) throw invalid('A part of the source is missing')
    if (!upload.batchId) {
      const { sourceType, groupName, target, directoryMonth, registerSessionId } = manifest
      upload.batchId = addBatch(user, {
        sourceType,
        groupName,
        target,
        directoryMonth,
        file: {
          name: manifest.fileName,
          contentType: manifest.contentType,
          bytes: new Uint8Array(Buffer.concat(chunks)),
        },
        register: registerSessionId
          ? {
              sessionId: registerSessionId,
              pageNo: manifest.registerPageNo,
              sector: manifest.registerSector,
              folderId: manifest.registerFolderId,
            }
          : undefined,
      }).id
    }
    return c.json({ id: upload.batchId })
  })

  api.post('/imports', async (c) => {
    const user = firmMember(c, 'inventory', 'create')
    const input = await body(c, textSchema)
    return c.json({ id: recognised(c, world, input, () => addBatch(user, input)).id })
  })

  /** The photographed page, for members only. */
  api.get('/imports/:id/source', async (c) => {
    const user = firmMember(c, 'inventory', 'view')
    const { file, picture } = ofFirm(world.imports, c.req.param('id'), user, 'Source')
    const source = file ?? (picture ? await storedFile(c, world, `${picture}.jpg`) : undefined)
    if (!source?.contentType.startsWith('image/')) throw notFound('Source')
    return c.body(source.bytes, 200, { 'Content-Type': source.contentType, 'Cache-Control': 'no-store' })
  })

  api.patch('/imports/entries/:id', async (c) => {
    const user = firmMember(c, 'inventory', 'edit')
    const input = await body(c, reviewSchema)
    const entry = world.imports
      .filter(({ firmId }) => firmId === user.firmId)
      .flatMap(({ entries }) => entries)
      .find(({ id }) => id === c.req.param('id'))
    if (!entry) throw notFound('Entry')
    recognised(c, world, input, () => {
      assertCurrent(input.expectedUpdatedAt, entry.updatedAt)
      entry.extracted = input.entities
      entry.updatedAt = new Date().toISOString()
    })
    return c.json({ id: entry.id, updatedAt: entry.updatedAt })
  })
}
