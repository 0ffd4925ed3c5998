import type { Catalog } from '@/domain'

/**
 * One catalog a language. A bundler puts them all into the app, but each is read only when its language is first
 * used, so starting the app costs nothing for the other twelve.
 */
export const catalogs: Record<string, () => Catalog> = {
  en: () => require('./catalogs/en.json'),
  hi: () => require('./catalogs/hi.json'),
  bn: () => require('./catalogs/bn.json'),
  mr: () => require('./catalogs/mr.json'),
  te: () => require('./catalogs/te.json'),
  ta: () => require('./catalogs/ta.json'),
  gu: () => require('./catalogs/gu.json'),
  kn: () => require('./catalogs/kn.json'),
  ml: () => require('./catalogs/ml.json'),
  or: () => require('./catalogs/or.json'),
  pa: () => require('./catalogs/pa.json'),
  as: () => require('./catalogs/as.json'),
  ur: () => require('./catalogs/ur.json'),
}
