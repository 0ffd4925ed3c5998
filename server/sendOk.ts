import type { Ctx } from './context'

/** The reply of a call without a result: `true` as text/html, as common frameworks send it. */
export const sendOk = (c: Ctx) => c.html('true')
