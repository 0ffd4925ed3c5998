import { setTimeout as wait } from 'node:timers/promises'
import { z } from 'zod'
import {
  type AssistantPhase,
  assistantChatSchema,
  assistantConfirmSchema,
  formatPhone,
  formatPriceShort,
  isBrokerRole,
  LEAD_STAGE_LABELS,
  normalizeIndianPhone,
  transcribeSchema,
} from '@/domain'
import type {
  AssistantCards,
  AssistantConfirmResult,
  AssistantReply,
} from '@/messaging/assistant/conversation'
import { type FirmUser, firmMember, signedIn } from '../auth'
import { body } from '../body'
import { newId } from '../clock'
import type { Ctx, RouteFamily } from '../context'
import { done } from '../done'
import { notFound } from '../errors'
import { inFirm } from '../records'
import { addLead } from '../rules/leads'
import type { User } from '../seed/accounts'
import type { World } from '../state'

const STEP_MS = 350

const HELP = `# What I can do

I read *your* records and change **nothing** without asking you first.

- **Leads**: "Hot leads दिखाओ"
- **Properties**: "Sector 65 में 3 BHK"
- **Changes**: "नई lead जोड़ो: Amit 9810012345"

> Prices are the owners' own words.
> Check them before you promise anything.

1. Ask in your language
2. Read the answer
3. Confirm what should change

\`\`\`text
move-in cost = rent + 2 x deposit
\`\`\`

Links like [this one](https://example.com) are not followed; __short codes__ look like \`L-1040\`.`

function listingCards(world: World, words: string): AssistantCards {
  const place = world.localities.find(({ name }) => words.includes(name.toLowerCase()))
  const live = world.listings.filter(({ status }) => status === 'ACTIVE')
  const there = live.filter(({ localityId }) => localityId === place?.id)
  return {
    type: 'listings',
    items: (there.length ? there : live).slice(0, 3).map((listing) => ({
      id: listing.id,
      url: `/user/property/${listing.slug}`,
      title: listing.title,
      purpose: listing.purpose,
      priceText: formatPriceShort(listing.price),
      locality: world.localities.find(({ id }) => id === listing.localityId)?.name,
      bedrooms: listing.bedrooms,
    })),
  }
}

const leadCards = (world: World, user: FirmUser): AssistantCards => ({
  type: 'leads',
  items: inFirm(world.leads, user)
    .filter(({ temperature }) => temperature === 'HOT')
    .slice(0, 3)
    .map(({ id, name, phone, stage, temperature }) => ({
      id,
      name,
      phone,
      stage: LEAD_STAGE_LABELS[stage],
      temperature,
      url: `/broker/leads/${id}`,
    })),
})

/** A script in place of a language model: it knows a few words and uses all that an answer can have. */
function answerTo(world: World, user: User, question: string): AssistantReply {
  const words = question.toLowerCase()
  const member = isBrokerRole(user.role) && user.firmId ? (user as FirmUser) : null
  const wanted = /(?:जोड़ो|add)[^:]*:\s*(.+?)\s+([+\d][\d\s]{8,})$/i.exec(question)
  if (member && wanted) {
    const [, name = '', phone = ''] = wanted
    const proposed = { token: newId(), userId: user.id, name, phone: normalizeIndianPhone(phone) ?? phone }
    world.proposedLeads.push(proposed)
    return {
      reply: 'I can add this lead for you.',
      pending: { token: proposed.token, summary: `New lead: ${name}, ${formatPhone(proposed.phone)}` },
    }
  }
  if (member && /lead|agenda/.test(words)) {
    const cards = leadCards(world, member)
    const [first] = cards.items
    const reply = `**${cards.items.length} hot leads** wait for you.${first ? ` Begin with [${'name' in first ? first.name : ''}](${first.url}).` : ''}`
    return { reply, cards }
  }
  if (/bhk|propert|sector|listing|घर/.test(words)) {
    return { reply: 'These may *fit*:', cards: listingCards(world, words) }
  }
  return { reply: HELP }
}

export const assistantRoutes: RouteFamily = (api, { world, emit }) => {
  /** Does its steps one after the other, and tells each. */
  async function work(c: Ctx, requestId: string | undefined, ...phases: AssistantPhase[]) {
    for (const phase of phases) {
      if (requestId) emit({ userId: signedIn(c).id }, 'assistant.progress', { requestId, phase })
      await wait(STEP_MS, undefined, { ref: false })
    }
  }

  /** What was proposed to this user, once. */
  function take(c: Ctx, token: string) {
    const found = world.proposedLeads.find((each) => each.token === token && each.userId === signedIn(c).id)
    world.proposedLeads = world.proposedLeads.filter((each) => each !== found)
    return found
  }

  api.post('/assistant/chat', async (c) => {
    const user = signedIn(c)
    const { messages, requestId } = await body(c, assistantChatSchema)
    const reply = answerTo(world, user, messages.at(-1)!.content)
    await work(c, requestId, 'understanding', 'retrieving', reply.pending ? 'confirming' : 'composing')
    return c.json<AssistantReply>(reply)
  })

  api.post('/assistant/confirm', async (c) => {
    const user = firmMember(c, 'leads', 'create')
    const { token, requestId } = await body(c, assistantConfirmSchema)
    const proposed = take(c, token)
    if (!proposed) throw notFound('Proposal')
    await work(c, requestId, 'applying')
    const { name, phone } = proposed
    const known = inFirm(world.leads, user).find((lead) => lead.phone === phone)
    if (known) {
      const reply = 'This number belongs to a lead already, so nothing was added.'
      return c.json<AssistantConfirmResult>({ actionSucceeded: false, reply })
    }
    const { id, reference } = addLead(
      world,
      { firmId: user.firmId, name, phone, assignedToId: user.id },
      user,
    )
    const card = { id, name, phone, stage: 'New', url: `/broker/leads/${id}` }
    return c.json<AssistantConfirmResult>({
      reply: 'The lead is there.',
      receipt: { Reference: reference, Phone: phone },
      cards: [{ type: 'leads', items: [card] }],
    })
  })

  api.post('/assistant/cancel', async (c) => {
    const { token } = await body(c, z.object({ token: z.string() }))
    take(c, token)
    return done(c)
  })

  api.post('/assistant/transcribe', async (c) => {
    signedIn(c)
    const { lang } = await body(c, transcribeSchema)
    return c.json({ text: lang === 'hi' ? 'Hot leads दिखाओ' : 'Show my hot leads' })
  })
}
