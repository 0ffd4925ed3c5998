import { readBytes } from './files'

export const sharedFiles: { uri: string; mimeType: string; size: number }[] = []

export const canShareFiles = async (): Promise<boolean> => true

export async function shareFile(uri: string, mimeType: string, _title?: string): Promise<void> {
  sharedFiles.push({ uri, mimeType, size: (await readBytes(uri)).length })
}
