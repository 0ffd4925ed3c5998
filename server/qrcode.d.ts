declare module 'qrcode' {
  interface Look {
    width?: number
    margin?: number
  }
  export function toBuffer(text: string, look?: Look): Promise<Buffer>
  export function toDataURL(text: string, look?: Look): Promise<string>
}
