import { z } from 'zod'
import { savedSearchSchema } from '@/domain'
import { signedIn } from '../../auth'
import { body } from '../../body'
import type { Ctx, RouteFamily } from '../../context'
import { done } from '../../done'
import { notFound } from '../../errors'

export const mySavedSearchRoutes: RouteFamily = (api, { world }) => {
  const mySearch = (c: Ctx) => {
    const { id: userId } = signedIn(c)
    const found = world.savedSearches.find((each) => each.id === c.req.param('id') && each.userId === userId)
    if (!found) throw notFound('Saved search')
    return found
  }
  api.get('/me/saved-searches', (c) => {
    const { id } = signedIn(c)
    return c.json(world.savedSearches.filter(({ userId }) => userId === id))
  })
  api.post('/me/saved-searches', async (c) => {
    const { id: userId } = signedIn(c)
    const saved = { ...(await body(c, savedSearchSchema)), id: crypto.randomUUID(), userId }
    world.savedSearches.unshift(saved)
    return c.json(saved)
  })
  api.patch('/me/saved-searches/:id', async (c) =>
    c.json(Object.assign(mySearch(c), await body(c, z.object({ alertsEnabled: z.boolean() })))),
  )
  api.delete('/me/saved-searches/:id', (c) => {
    const found = mySearch(c)
    world.savedSearches = world.savedSearches.filter((each) => each !== found)
    return done(c)
  })
}
