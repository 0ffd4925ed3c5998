import { createHash, randomBytes as random, randomUUID } from 'node:crypto'

export { randomUUID }

export const randomBytes = async (count: number): Promise<Uint8Array> => new Uint8Array(random(count))
export const sha256Hex = async (text: string): Promise<string> =>
  createHash('sha256').update(text).digest('hex')
