import type { VisitingCardInfo } from '@/firm/team/cardQueries'
import type { Ctx, RouteFamily } from '../../context'
import { notFound } from '../../errors'
import { qrPng, sendFile } from '../../files'

const TITLES: Record<string, string> = { BROKER_ADMIN: 'Founder', SUB_BROKER_ADMIN: 'Manager' }

/** Visiting cards. */
export const publicCardRoutes: RouteFamily = (api, { world }) => {
  /** The firm of the card, and its person where one is named. */
  const cardOf = (c: Ctx) => {
    const firm = world.firms.find(({ slug }) => slug === c.req.param('slug'))
    if (!firm) throw notFound('Card')
    const userId = c.req.query('a')
    const person = world.users.find(({ id, firmId }) => id === userId && firmId === firm.id)
    if (userId && !person) throw notFound('Card')
    const url = `${world.config.app.siteUrl}/broker/${firm.slug}`
    return { firm, person, url, profile: world.brokerProfiles.find(({ firmId }) => firmId === firm.id) }
  }

  api.get('/public/card/:slug', (c) => {
    const { firm, person, url, profile } = cardOf(c)
    return c.json<VisitingCardInfo>({
      url,
      org: { name: firm.name, logoUrl: profile?.logoUrl },
      ...(person && {
        agent: {
          name: person.name,
          avatarUrl: person.avatarUrl,
          title: TITLES[person.role] ?? 'Property consultant',
        },
      }),
    })
  })

  api.get('/public/card/:slug/qr', async (c) =>
    sendFile(c, 'card.png', 'image/png', await qrPng(cardOf(c).url)),
  )

  api.get('/public/card/:slug/vcf', (c) => {
    const { firm, person, url, profile } = cardOf(c)
    const lines = [
      'BEGIN:VCARD',
      'VERSION:3.0',
      `FN:${person?.name ?? firm.name}`,
      `ORG:${firm.name}`,
      `TEL:${person?.phone ?? profile?.phone ?? ''}`,
      `URL:${url}`,
      'END:VCARD',
    ]
    return sendFile(c, 'card.vcf', 'text/vcard', new TextEncoder().encode(lines.join('\r\n')))
  })
}
