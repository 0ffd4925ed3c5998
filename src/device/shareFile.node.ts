import { readBytes } from './files'

interface HandedFile {
  uri: string
  mimeType: string
  size: number
}
export const sharedFiles: HandedFile[] = []
export const openedFiles: HandedFile[] = []

export const canShareFiles = async (): Promise<boolean> => true

export async function shareFile(uri: string, mimeType: string, _title?: string): Promise<void> {
  sharedFiles.push({ uri, mimeType, size: (await readBytes(uri)).length })
}

export async function openFile(uri: string, mimeType: string, _title?: string): Promise<void> {
  openedFiles.push({ uri, mimeType, size: (await readBytes(uri)).length })
}
