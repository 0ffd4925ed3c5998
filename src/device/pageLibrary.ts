const escapeAttribute = (text: string) => text.replace(/&/g, '&amp;').replace(/"/g, '&quot;')

/** HTML tags that load a library's files from a folder on the web, only if they match these integrity hashes. */
export const tagsWithIntegrity = (folderUrl: string, hashes: Record<string, string>): string =>
  Object.entries(hashes)
    .map(([file, hash]) => {
      const source = `"${escapeAttribute(folderUrl.replace(/\/$/, ''))}/${file}" integrity="${hash}" crossorigin`
      return file.endsWith('.css')
        ? `<link rel="stylesheet" href=${source}>`
        : `<script src=${source}></script>`
    })
    .join('')
