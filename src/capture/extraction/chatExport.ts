export interface ExportedMessage {
  text: string
  sender?: string
  timestamp?: string
  /** A line of the chat program itself: somebody joined, the subject changed. */
  system?: true
}

// [05/03/26, 10:15:02 AM] Name: …   or   05/03/2026, 10:15 am - Name: …
const BRACKETED = /^\[(?=[^\]]*\d:\d\d)([^\]]*)\]/
const DATED = /^(\d{1,4}[/.-]\d{1,2}[/.-]\d{1,4},?\s+\d{1,2}:\d\d[^-]*)(?<=\s)-/
/** Stand before lines of which the chat program wants to be sure that they run from left to right. */
const INVISIBLE = /^[\u200e\u200f\u202a-\u202e\ufeff]+/
const SENDER = /^\s*([^\s:][^:]{0,149}):\s*/

/** The messages of an exported chat; a text that is none is one message. */
export function chatExportMessages(text: string): ExportedMessage[] {
  const messages: ExportedMessage[] = []
  for (const written of text.replaceAll('\r', '').split('\n')) {
    const line = written.replace(INVISIBLE, '')
    const stamp = BRACKETED.exec(line) ?? DATED.exec(line)
    const last = messages.at(-1)
    if (!stamp) {
      if (last) last.text += `\n${line}`
      continue
    }
    const rest = line.slice(stamp[0].length)
    const sender = SENDER.exec(rest)
    if (sender) {
      messages.push({
        text: rest.slice(sender[0].length),
        sender: sender[1]?.trim(),
        timestamp: stamp[1]?.trimEnd(),
      })
    } else messages.push({ text: line, system: true })
  }
  return messages.length ? messages : [{ text }]
}
