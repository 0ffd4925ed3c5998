import { see, setUpJourneys, signedInPhone, takeShot, theServer, visit } from './support'

setUpJourneys()

const ADMIN = 'admin@aravali.example'
const personOf = (id: string) => theServer().world.users.find((user) => user.id === id)!

test('two admins change what an agent may do at the same time, and both changes stand', async () => {
  const priya = personOf('u-priya')
  priya.rolePermissions = ['leads:view', 'leads:create', 'leads:edit']
  const page = await signedInPhone(ADMIN, { path: '/team' })
  await page.getByRole('button', { name: /Priya Yadav/ }).click()
  await page.getByRole('button', { name: 'Edit module permissions' }).click()
  // The cards of leads and inventory have chips of the same names.
  const chip = (card: RegExp, name: string) =>
    page.getByRole('heading', { name: card }).locator('..').getByRole('button', { name, exact: true })
  await chip(/^Leads/, 'Create').click()
  await chip(/^Inventory/, 'View').click()

  // A colleague takes one right and gives another.
  priya.rolePermissions = ['leads:view', 'leads:create', 'today:view']
  priya.updatedAt = new Date().toISOString()
  await page.getByRole('button', { name: 'Save permissions' }).click()
  await see(page, 'This member changed while you were editing.')
  await page.getByRole('button', { name: 'Reload and review' }).click()
  await see(page, 'Your changes are ready to review and save.')
  await takeShot(page, 'permissions-merged')
  await page.getByRole('button', { name: 'Save permissions' }).click()
  await see(page, 'Module permissions saved')
  expect(personOf('u-priya').rolePermissions).toEqual(['leads:view', 'today:view', 'inventory:view'])
})

test('an admin changes a member, exports the team and removes somebody whose work goes on', async () => {
  const page = await signedInPhone(ADMIN, { path: '/team', dark: true })
  await page.getByRole('button', { name: /Priya Yadav/ }).click()
  await page.getByLabel('Deals target').fill('')
  await page.getByLabel('Commission %').fill('100.5')
  const save = page.getByRole('button', { name: 'बदलाव सेव करें' })
  expect(await save.isDisabled()).toBe(true)
  await page.getByLabel('Commission %').fill('15')
  // The edit still rests on the version from before the switch.
  await page.getByRole('button', { name: 'Remove Chat access' }).click()
  await see(page, 'Allow Chat access')
  await save.click()
  await see(page, 'सदस्य अपडेट हो गया')
  expect(personOf('u-priya')).toMatchObject({
    agentChatEnabled: false,
    targets: { monthlyLeads: 30, monthlyRevenue: 250_000, commissionPct: 15 },
  })

  await takeShot(page, 'team-member')
  await page.getByRole('button', { name: 'Team से हटाएँ' }).click()
  await page.getByRole('button', { name: 'हटाएँ', exact: true }).click()
  await see(page, 'Imran Khan')
  await page.getByText('Priya Yadav').waitFor({ state: 'detached' })
  expect(theServer().world.leads.some(({ assignedToId }) => assignedToId === 'u-priya')).toBe(false)

  await page.getByRole('button', { name: /^Filters \/ Sort/ }).click()
  await takeShot(page, 'team-filters')
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'CSV' }).click()
  expect((await download).suggestedFilename()).toMatch(/^quorvane-report-\d+\.csv$/)
})

test('an admin invites an agent with fewer rights, who joins the firm and is ranked', async () => {
  const page = await signedInPhone(ADMIN, { path: '/team-invite' })
  await page.getByLabel('नाम').fill('Ritu Chawla')
  await page.getByLabel('Email').fill('ritu@mail.example')
  await page.getByRole('button', { name: 'Export', exact: true }).first().click()
  await page.getByRole('button', { name: 'Send invite' }).click()
  await see(page, 'लंबित इनवाइट्स (Pending invites)')
  await see(page, 'ritu@mail.example · Agent')

  const { port, world } = theServer()
  const account = {
    name: 'Ritu Chawla',
    email: 'ritu@mail.example',
    phone: '9810041999',
    password: 'long-enough-1',
  }
  const reply = await fetch(`http://127.0.0.1:${port}/api/auth/register`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(account),
  })
  expect(reply.status).toBe(200)
  const ritu = world.users.find(({ email }) => email === account.email)
  expect(ritu).toMatchObject({ role: 'BROKER_AGENT', firmId: 'firm-aravali' })
  expect(ritu?.rolePermissions).toContain('inventory:view')
  expect(ritu?.rolePermissions).not.toContain('inventory:export')

  await visit(page, '/leaderboard')
  await see(page, /^#1 · /)
  await see(page, 'Ritu Chawla')
})
