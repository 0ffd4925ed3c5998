import { cacheDirectory, deleteFolder, writeBytes } from '@/device/files'

const FOLDER = `${cacheDirectory}quorvane-reports/`

/** The receiving app may still be reading after the share sheet has closed, so a report goes only later. */
export const forgetReports = (): Promise<void> => deleteFolder(FOLDER)

/** Keeps one report for another app, in place of the one before. */
export async function keepReport(bytes: Uint8Array, ending: string): Promise<string> {
  await forgetReports()
  const file = `${FOLDER}quorvane-report-${Date.now()}.${ending}`
  await writeBytes(file, bytes)
  return file
}
