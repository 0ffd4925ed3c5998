import type { Href } from 'expo-router'

/** A path that `path` has written, or that came from outside and was found to lead to a page. */
export type Path = string & { readonly path: true }

/** A page of the app: a misspelt one fails the type check. */
export type To = Extract<Href, string> | Path | `${Path}` | `${Path}?${string}`

/** Writes a request path; every value becomes exactly one segment, whatever it holds. */
export function path(parts: TemplateStringsArray, ...values: (string | number)[]): Path {
  return parts.reduce((text, part, index) => {
    if (index === 0) return part
    const value = String(values[index - 1])
    if (value === '' || value === '.' || value === '..') throw new Error('This link is not valid.')
    return text + encodeURIComponent(value) + part
  }, '') as Path
}
