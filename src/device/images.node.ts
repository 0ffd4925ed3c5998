/** The widths that were asked for, newest last. Nothing is drawn here. */
export const resized: number[] = []

export async function resizeImage(uri: string, width = 0, ..._rest: unknown[]): Promise<string> {
  resized.push(width)
  return uri
}

export async function forgetPictures(): Promise<void> {}
