import type { z } from 'zod'
import type { Ctx } from './context'
import { conflict, invalid } from './errors'

/** The request's JSON body, checked and cleaned by a schema of the domain. */
export async function body<S extends z.ZodType>(c: Ctx, schema: S): Promise<z.output<S>> {
  const raw: unknown = await c.req.json().catch(() => undefined)
  const result = schema.safeParse(raw)
  if (!result.success) throw invalid(result.error.issues[0]?.message ?? 'Invalid request')
  return result.data
}

/** The same check for the query text. */
export function query<S extends z.ZodType>(c: Ctx, schema: S): z.output<S> {
  const result = schema.safeParse(c.req.query())
  if (!result.success) throw invalid(result.error.issues[0]?.message ?? 'Invalid request')
  return result.data
}

/** 409 when the sender's `expectedRevision` or `expectedUpdatedAt` is not the record's any more. */
export function assertCurrent(expected: number | string | null | undefined, actual: number | string) {
  if (expected != null && expected !== actual) throw conflict()
}

/** One page of a list: `?cursor=` and `?limit=`, reply {items, nextCursor, total}. */
export function page<T extends { id: string }>(c: Ctx, items: T[], size = 20) {
  const limit = Math.min(Math.max(Number(c.req.query('limit')) || size, 1), 100)
  // The cursor names the last item seen, so that new items above it do not repeat one.
  const [offset = '0', ...id] = (c.req.query('cursor') ?? '').split('.')
  const last = items.findIndex((item) => item.id === id.join('.'))
  const start = last >= 0 ? last + 1 : Number(offset) || 0
  const end = start + limit
  const shown = items.slice(start, end)
  const nextCursor = end < items.length ? `${end}.${shown.at(-1)?.id}` : null
  return { items: shown, nextCursor, total: items.length }
}

/** One page of a list whose pages are counted from 1: `?page=`. */
export function numberedPage<T>(c: Ctx, items: T[], size = 30) {
  const page = Math.max(Number(c.req.query('page')) || 1, 1)
  const totalPages = Math.max(Math.ceil(items.length / size), 1)
  return { items: items.slice((page - 1) * size, page * size), page, totalPages }
}
