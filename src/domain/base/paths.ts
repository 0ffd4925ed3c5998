/** Writes a request path; every value becomes exactly one segment, whatever it holds. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return parts.reduce((text, part, index) => {
    if (index === 0) return part
    const value = String(values[index - 1])
    if (value === '' || value === '.' || value === '..') throw new Error('This link is not valid.')
    return text + encodeURIComponent(value) + part
  }, '')
}
