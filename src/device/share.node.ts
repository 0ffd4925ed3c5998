export const sharedTexts: string[] = []

export async function shareText(text: string): Promise<boolean> {
  sharedTexts.push(text)
  return true
}
