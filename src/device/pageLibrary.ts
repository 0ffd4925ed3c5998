const attribute = (text: string) => text.replace(/&/g, '&amp;').replace(/"/g, '&quot;')

/** Loads a page's library from a folder elsewhere, which has to serve exactly the files of these hashes. */
export const checkedTags = (folder: string, hashes: Record<string, string>): string =>
  Object.entries(hashes)
    .map(([file, hash]) => {
      const address = `"${attribute(folder.replace(/\/$/, ''))}/${file}" integrity="${hash}" crossorigin`
      return file.endsWith('.css')
        ? `<link rel="stylesheet" href=${address}>`
        : `<script src=${address}></script>`
    })
    .join('')
