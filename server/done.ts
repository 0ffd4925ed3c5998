import type { Ctx } from './context'

/** For a call that has nothing to tell. Common frameworks write a bare "true" then, and call it a page. */
export const done = (c: Ctx) => c.html('true')
