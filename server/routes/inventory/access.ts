import { z } from 'zod'
import type { AccessRow } from '@/inventory/record/queries'
import { type FirmUser, firmAdmin, firmMember } from '../../auth'
import { body } from '../../body'
import { now } from '../../clock'
import type { Ctx, RouteFamily } from '../../context'
import { forbidden, notFound } from '../../errors'
import { assertCurrent, ofFirm } from '../../records'
import { accessTo, seesDetails } from '../../rules/stock'
import type { StockAccess } from '../../seed/folders'
import type { StockRecord } from '../../seed/inventory'

const HALF_A_DAY = 12 * 3_600_000

const reviewSchema = z.object({
  action: z.enum(['approve', 'reject', 'revoke']),
  expectedUpdatedAt: z.string(),
})
const grantSchema = z.object({ agentIds: z.array(z.string()).min(1).max(30) })

const approved = () => ({
  status: 'APPROVED' as const,
  expiresAt: new Date(Date.now() + HALF_A_DAY).toISOString(),
})

/** Who may see the details of a property, and for how long. */
export const inventoryAccessRoutes: RouteFamily = (api, { world, emit }) => {
  const recordFor = (c: Ctx, user: FirmUser) => ofFirm(world.inventory, c.req.param('id'), user, 'Property')

  /** A record whose requests the sender may decide. */
  function managed(c: Ctx) {
    return recordFor(c, firmAdmin(c, 'inventory', 'view', 'approve_details'))
  }

  const blindAgents = (record: StockRecord) =>
    world.users.filter(
      (user): user is FirmUser =>
        user.firmId === record.firmId &&
        user.role === 'BROKER_AGENT' &&
        user.status === 'ACTIVE' &&
        !seesDetails(accessTo(world, record, user as FirmUser)),
    )

  function setAccess(
    record: StockRecord,
    agentId: string,
    access: Pick<StockAccess, 'status' | 'expiresAt'>,
  ) {
    const row = { recordId: record.id, agentId, ...access, updatedAt: now() }
    const known = world.stockAccess.find((each) => each.recordId === record.id && each.agentId === agentId)
    if (known) Object.assign(known, row)
    else world.stockAccess.push(row)
  }

  api.get('/inventory/:id/access', (c) => {
    const record = managed(c)
    const rows = world.stockAccess.filter(({ recordId }) => recordId === record.id)
    return c.json<AccessRow[]>(
      rows.map(({ agentId, status, expiresAt, updatedAt }) => ({
        agentId,
        agent: { name: world.users.find(({ id }) => id === agentId)?.name ?? '' },
        status: expiresAt && Date.parse(expiresAt) <= Date.now() ? 'EXPIRED' : status,
        expiresAt,
        updatedAt,
      })),
    )
  })

  api.get('/inventory/:id/access/agents', (c) =>
    c.json(blindAgents(managed(c)).map(({ id, name }) => ({ id, name }))),
  )

  api.post('/inventory/:id/access/request', (c) => {
    const user = firmMember(c, 'inventory', 'view')
    const record = recordFor(c, user)
    if (user.role !== 'BROKER_AGENT') throw forbidden()
    if (!seesDetails(accessTo(world, record, user))) {
      setAccess(record, user.id, { status: 'PENDING', expiresAt: null })
      emit({ firmId: user.firmId }, 'notification', { kind: 'INVENTORY_ACCESS_REQUESTED' })
    }
    return c.json({ ok: true })
  })

  api.post('/inventory/:id/access/:agentId/review', async (c) => {
    const record = managed(c)
    const agentId = c.req.param('agentId')
    const { action, expectedUpdatedAt } = await body(c, reviewSchema)
    const row = world.stockAccess.find((each) => each.recordId === record.id && each.agentId === agentId)
    if (!row) throw notFound('Request')
    assertCurrent(expectedUpdatedAt, row.updatedAt)
    const ended = {
      status: action === 'reject' ? ('REJECTED' as const) : ('REVOKED' as const),
      expiresAt: null,
    }
    setAccess(record, agentId, action === 'approve' ? approved() : ended)
    emit({ userId: agentId }, 'notification', { kind: 'INVENTORY_ACCESS_REVIEWED' })
    return c.json({ ok: true })
  })

  api.post('/inventory/:id/access/grant', async (c) => {
    const record = managed(c)
    const { agentIds } = await body(c, grantSchema)
    for (const { id } of blindAgents(record)) {
      if (!agentIds.includes(id)) continue
      setAccess(record, id, approved())
      emit({ userId: id }, 'notification', { kind: 'INVENTORY_ACCESS_GRANTED' })
    }
    return c.json({ ok: true })
  })
}
