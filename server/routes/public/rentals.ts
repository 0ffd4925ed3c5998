import { html } from 'hono/html'
import { formatINR, sumRupees } from '@/domain'
import { now } from '../../clock'
import type { Ctx, RouteFamily } from '../../context'
import { forbidden, notFound } from '../../errors'
import { pdf, sendFile } from '../../files'
import type { Inspection } from '../../seed/tenancies'

const page = (title: string, content: unknown) => html`<!doctype html>
  <meta charset="utf-8" /><meta name="viewport" content="width=device-width" />
  <title>${title}</title>
  <body style="font: 16px system-ui; max-width: 32rem; margin: 2rem auto; padding: 0 1rem">
    <h1>${title}</h1>
    ${content}
  </body>`

const SIDES = ['landlord', 'tenant'] as const

// The rooms last: the PDF has one page.
function lines({ kind, rooms, meters, keys, notes, depositAmount, deductions }: Inspection): string[] {
  const taken = deductions ?? []
  const deposit = kind === 'MOVE_OUT' ? depositAmount : null
  const refund = Math.max(0, (deposit ?? 0) - sumRupees(taken.map(({ amount }) => amount)))
  return [
    ...Object.entries(meters ?? {}).map(([meter, reading]) => `${meter}: ${reading}`),
    keys == null ? '' : `Keys: ${keys}`,
    notes ?? '',
    deposit == null ? '' : `Deposit: ${formatINR(deposit)}`,
    ...taken.map(({ reason, amount }) => `- ${reason}: ${formatINR(amount)}`),
    deposit == null ? '' : `Refund: ${formatINR(refund)}`,
    ...rooms.flatMap(({ name, items }) => [
      '',
      name,
      ...items.map((item) => `  ${item.name}: ${item.condition}${item.note ? ` (${item.note})` : ''}`),
    ]),
  ]
}

/** Pages for owners and tenants, who need no account: whoever has the address may read. */
export const publicRentalRoutes: RouteFamily = (api, { world, print }) => {
  const tenancyOf = (tenancyId: string) => world.tenancies.find(({ id }) => id === tenancyId)!

  api.get('/public/rentals/receipts/:key', (c) => {
    const payment = world.rentPayments.find(({ key }) => key === c.req.param('key'))
    if (!payment) throw notFound('Receipt')
    const { tenantName } = tenancyOf(payment.tenancyId)
    const text = [
      `RENT RECEIPT ${payment.month}`,
      '',
      `Received from ${tenantName}: ${formatINR(payment.amount)}`,
      [payment.mode, payment.reference].filter(Boolean).join(' · '),
    ]
    return sendFile(c, `rent-${payment.month}.pdf`, 'application/pdf', pdf(text))
  })

  api.get('/public/rentals/owners/:key', (c) => {
    const owner = world.owners.find(({ key }) => key === c.req.param('key'))
    if (!owner) throw notFound('Report')
    const homes = world.listings.filter(({ id }) => owner.listingIds.includes(id))
    return c.html(
      page(
        owner.name,
        homes.map(({ title, views, status }) => html`<p>${title}: ${views} views · ${status}</p>`),
      ),
    )
  })

  const inspectionOf = (c: Ctx) => {
    const inspection = world.inspections.find(({ key }) => key === c.req.param('key'))
    if (!inspection) throw notFound('Checklist')
    return inspection
  }
  const titleOf = ({ kind, tenancyId }: Inspection) =>
    `${kind === 'MOVE_IN' ? 'Move-in' : 'Move-out'} checklist · ${tenancyOf(tenancyId).tenantName}`

  api.get('/public/rentals/inspections/:key/pdf', (c) => {
    const inspection = inspectionOf(c)
    return sendFile(c, 'checklist.pdf', 'application/pdf', pdf([titleOf(inspection), ...lines(inspection)]))
  })

  api.get('/public/rentals/inspections/:key', (c) => {
    const inspection = inspectionOf(c)
    const codes = SIDES.map((side) => {
      const name = `${inspection.key} ${side}`
      const code = world.inspectionCodes.get(name) ?? String(100_000 + Math.floor(Math.random() * 900_000))
      world.inspectionCodes.set(name, code)
      return `${side} ${code}`
    })
    print(`Codes to confirm "${titleOf(inspection)}": ${codes.join(', ')}`)
    const form = (side: (typeof SIDES)[number]) =>
      inspection[`${side}ConfirmedAt`]
        ? html`<p>✓ ${side}</p>`
        : html`<form method="post">
            <input type="hidden" name="side" value="${side}" />
            <input name="otp" placeholder="OTP" inputmode="numeric" />
            <button>Confirm as ${side}</button>
          </form>`
    return c.html(
      page(
        titleOf(inspection),
        html`<pre style="white-space: pre-wrap">${lines(inspection).join('\n')}</pre>
          ${inspection.photos?.map((url) => html`<img alt="" width="240" src="${url}" />`)}
          ${SIDES.map(form)}`,
      ),
    )
  })

  api.post('/public/rentals/inspections/:key', async (c) => {
    const inspection = inspectionOf(c)
    const { side: named, otp } = await c.req.parseBody()
    const side = SIDES.find((each) => each === named)
    const name = `${inspection.key} ${side}`
    if (!side || !otp || world.inspectionCodes.get(name) !== otp) throw forbidden('OTP सही नहीं है')
    world.inspectionCodes.delete(name)
    inspection[`${side}ConfirmedAt`] = now()
    return c.redirect(c.req.url, 303)
  })
}
