import type { Page } from 'playwright-core'
import { DEMO_PASSWORD } from '../server'
import { openPhone, pathOf, see, setUpJourneys, signedInPhone, takeShot, theServer, visit } from './support'

setUpJourneys()

const BROKER = ['Today', 'Inventory', 'Leads', 'Inbox', 'KYC', 'Automation']

test.each<[role: string, email: string, home: string, tabs: string[]]>([
  ['customer', 'user@quorvane.example', '/home', ['Home', 'Search', 'Saved', 'Chats', 'Profile']],
  ['property owner', 'owner@aravali.example', '/owner-properties', []],
  ['broker admin', 'admin@aravali.example', '/dashboard', BROKER],
  ['sub-broker admin', 'leads@aravali.example', '/dashboard', ['Today', 'Leads', 'Inbox']],
  ['agent', 'agent@aravali.example', '/dashboard', BROKER.slice(0, 5)],
  ['super admin', 'super@quorvane.example', '/time-logging', []],
  ['moderator', 'moderator@quorvane.example', '/login', []],
  ['support', 'support@quorvane.example', '/login', []],
])('%s: lands at home among their own tabs', async (role, email, home, tabs) => {
  const page = await signedInPhone(email)
  await page.waitForURL((url) => url.pathname === home)
  if (tabs.length) await page.getByRole('tab', { name: tabs.at(-1) }).waitFor()
  const shown = home === '/login' ? [] : await page.getByRole('tab').allTextContents()
  expect(shown.map((text) => text.replace(/^\W+/, ''))).toEqual(tabs)
  await takeShot(page, `home-${role.replaceAll(' ', '-')}`)
})

test('a blocked page says why and leads on', async () => {
  const page = await openPhone('/saved')
  await see(page, 'Save properties, send enquiries and plan visits with your customer account.')
  await takeShot(page, 'blocked')
  await visit(page, '/lead/lead-1')
  await see(
    page,
    'This feature is not enabled for your account. Your records and offline drafts remain safe.',
  )
  await page.getByRole('button', { name: 'Back to home' }).click()
  await page.waitForURL(/\/home$/)
})

test("a right taken away by the firm's admin closes the page on the other phone within moments", async () => {
  const agent = await signedInPhone('agent@aravali.example')
  await agent.getByRole('tab', { name: 'Leads' }).click()
  await agent.waitForURL(/\/leads$/)

  const { url, world } = theServer()
  const call = async (method: string, path: string, body: unknown, token = '') => {
    const reply = await fetch(url + path, {
      method,
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    })
    expect(reply.status).toBe(200)
    return reply.json()
  }
  const admin = await call('POST', '/auth/login', { email: 'admin@aravali.example', password: DEMO_PASSWORD })
  const { updatedAt } = world.users.find(({ id }) => id === 'u-priya')!
  await call(
    'PATCH',
    '/broker/team/u-priya',
    { rolePermissions: ['today:view', 'inventory:view'], expectedUpdatedAt: updatedAt },
    admin.accessToken,
  )

  await agent.getByText('Access restricted').waitFor({ timeout: 3000 })
  expect(await agent.getByRole('tab', { name: 'Leads' }).count()).toBe(0)
  await takeShot(agent, 'right-taken-away')
})

test('maintenance comes and goes', async () => {
  const page = await openPhone('/notifications', { clock: true })
  // The app asks for the configuration every 15 seconds.
  const askAgain = () => page.clock.runFor(16_000)
  await see(page, 'Notifications')

  theServer().changeConfig({ app: { maintenance: { enabled: true, message: 'Back at 6 pm' } } })
  await askAgain()
  await see(page, 'Back at 6 pm')
  await takeShot(page, 'maintenance')
  theServer().changeConfig({ app: { maintenance: { enabled: false } } })
  await askAgain()
  await page.waitForURL(/\/home$/)
})

async function follow(page: Page, link: string) {
  const { world } = theServer()
  world.notifications.push({
    id: `n-${world.notifications.length}`,
    userId: 'u-priya',
    kind: 'TEST',
    title: 'A link',
    body: '',
    link,
    createdAt: new Date().toISOString(),
    readAt: null,
  })
  await visit(page, `/notifications?notification=${world.notifications.at(-1)!.id}`)
}

test('a link from outside opens its page, and a hostile one leads nowhere', async () => {
  const page = await signedInPhone('agent@aravali.example')
  await follow(page, '/broker/leads/lead-1')
  await page.waitForURL(/\/lead\/lead-1$/)

  for (const link of [
    'javascript:alert(document.domain)',
    'http://rates.example/',
    'https://quorvane.test@evil.example/broker/leads',
    '//evil.example/broker/leads',
    '/broker/leads/..%2f..%2fadmin',
    `/broker/leads/${'a'.repeat(10_000)}`,
    '/admin/moderation',
  ]) {
    await follow(page, link)
    await see(page, 'यह destination इस app में उपलब्ध नहीं है। Notification सुरक्षित है।')
    expect([link.slice(0, 40), pathOf(page)]).toEqual([link.slice(0, 40), '/notifications'])
  }
  // Other secure sites open beside the app, and only when the person agrees.
  await follow(page, 'https://rates.example/gurugram')
  await see(page, 'Open website?')
  await see(page, 'rates.example')
  expect(page.context().pages()).toHaveLength(1)
})

test('the notification centre lists, opens and marks', async () => {
  const page = await signedInPhone('admin@aravali.example')
  await page.getByRole('button', { name: 'Notifications (3)' }).click()
  await see(page, 'Arjun Mehra asks to see a property')
  await takeShot(page, 'notifications')

  await page.getByRole('button', { name: 'Priya Yadav accepted a lead' }).click()
  await page.waitForURL(/\/lead\/lead-1$/)
  await page.goBack()
  const unread = () =>
    theServer().world.notifications.filter((each) => each.userId === 'u-rohan' && !each.readAt)
  expect(unread()).toHaveLength(2)

  const marked = page.waitForResponse(/notifications\/read$/)
  await page.getByRole('button', { name: 'Mark all read' }).click()
  await marked
  expect(unread()).toHaveLength(0)
})
