import type { Ctx } from './context'

/** The address at which the sender reached this server; a phone knows it under another name than we do. */
export const origin = (c: Ctx) => new URL(c.req.url).origin

/** The address of a stored file; a picture of server/seed/photos is named without its ending. */
export function mediaUrl(c: Ctx, file: string): string {
  if (/^https?:/.test(file)) return file
  return `${origin(c)}/api/media/f/${file.includes('.') ? file : `${file}.jpg`}`
}
