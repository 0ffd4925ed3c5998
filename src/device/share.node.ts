export const sharedTexts: string[] = []

export async function shareText(text: string): Promise<void> {
  sharedTexts.push(text)
}
