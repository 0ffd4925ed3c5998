import * as domain from '../../src/domain'

/** Every function of the domain that reads what people type, paste or open. None may throw or hang on any text. */
const READERS: Record<string, (text: string) => unknown> = {
  normalizeIndianPhone: domain.normalizeIndianPhone,
  maskPhone: domain.maskPhone,
  leadDialUrl: domain.leadDialUrl,
  whatsappLink: (text) => domain.whatsappLink(text, text),
  floorLabel: domain.floorLabel,
  errorOrigin: domain.errorOrigin,
  connectSurveyKey: domain.connectSurveyKey,
  connectSurveyFieldSchema: (label) =>
    domain.connectSurveyFieldSchema.safeParse({ label, type: 'TEXT', required: true }),
  moduleForPath: (text) =>
    (['web', 'api', 'job'] as const).map((surface) => domain.moduleForPath(text, surface)),
  delegatedGrantSchema: (text) => domain.delegatedGrantSchema.safeParse([text]),
  directionsLinkSchema: (text) => domain.directionsLinkSchema.safeParse(text),
  normalizeInventoryDirections: domain.normalizeInventoryDirections,
  gurugramSectorMaps: domain.gurugramSectorMaps,
  inventoryNavigation: (text) =>
    domain.inventoryNavigation({ sector: text, address: text, directionsUrl: text }),
  conversationMessageTime: domain.conversationMessageTime,
  inventoryDateFilter: domain.inventoryDateFilter,
  inventoryFilterDay: domain.inventoryFilterDay,
  renderTemplate: (text) => domain.renderTemplate(text, { a: { b: text } }),
  slugify: domain.slugify,
  initials: domain.initials,
  parseVisitLocalDateTime: domain.parseVisitLocalDateTime,
  emailSchema: (text) => domain.emailSchema.safeParse(text),
  phoneSchema: (text) => domain.phoneSchema.safeParse(text),
  canonicalInventorySector: domain.canonicalInventorySector,
  readableValue: domain.readableValue,
  normalizePropertyCode: domain.normalizePropertyCode,
  clientPropertyShare: (text) =>
    domain.clientPropertyShare({ sector: text, houseNo: text, floor: text, furnishing: null }),
  localityKey: domain.localityKey,
  shareablePropertyPhotoUrls: (text) => domain.shareablePropertyPhotoUrls([text]),
  propertyVideoContentType: (text) => domain.propertyVideoContentType(text, text),
  parseSeoSlug: domain.parseSeoSlug,
  directorySafeUrl: domain.directorySafeUrl,
  nativeModuleKey: domain.nativeModuleKey,
  notificationPath: (text) => domain.notificationPath(text),
  normalizeNativeIntent: domain.normalizeNativeIntent,
}

const PIECES = (
  '0 9 45 + - . / \\ { }} {{ a.b sec Sector Z \ud83d \udc00 क ़ ß İ % %2F & ? = @ : # \u0000 \u202e T , ( ) ' +
  'https:// maps.google.com 2024-03-05 plot no QVN-123456 BHK /broker /photos/'
).split(' ')

/** The same texts at every run, so that a failure can be looked at again. */
function randomTexts(count: number): string[] {
  let seed = 7
  const next = (below: number) => {
    seed = (Math.imul(seed, 1103515245) + 12345) >>> 0
    return Math.floor((seed / 2 ** 32) * below)
  }
  return Array.from({ length: count }, () =>
    Array.from({ length: next(25) }, () => PIECES[next(PIECES.length)]).join(next(2) ? ' ' : ''),
  )
}

/** Long runs that a pattern could try to split in many ways, with an end that never matches. */
const HOSTILE = [
  ' ',
  '0',
  'a',
  '-',
  '/',
  '?',
  '\n',
  'a ',
  '1,',
  '{{ ',
  'sec ',
  ' at',
  '%25',
  'a-',
  'a.',
  '१ ',
].flatMap((piece) =>
  ['', '{{', 'sec', 'plot no ', 'https://maps.google.com/'].map((start) =>
    `${start}${piece.repeat(5000)}`.slice(0, 4999).concat('!'),
  ),
)

function slowest(read: (text: string) => unknown, texts: readonly string[]): number {
  let longest = 0
  for (const text of texts) {
    // The best of three, so that a pause of the machine is not taken for a slow pattern.
    const times = [0, 1, 2].map(() => {
      const start = performance.now()
      read(text)
      return performance.now() - start
    })
    longest = Math.max(longest, Math.min(...times))
  }
  return longest
}

export async function run(): Promise<{ name: string; ratio: number; limit?: number; unit?: string }[]> {
  const random = randomTexts(4000)
  const worst = (texts: readonly string[]) =>
    Object.entries(READERS)
      .map(([name, read]) => ({ name, ratio: slowest(read, texts) }))
      .reduce((most, reader) => (reader.ratio > most.ratio ? reader : most))
  return [
    { ...worst(random), limit: 3, unit: 'ms' },
    { ...worst(HOSTILE), limit: 5, unit: 'ms' },
  ].map(({ name, ...result }, index) => ({
    name: `${index ? 'a hostile text of 5,000 characters' : '4,000 random texts'}, slowest reader: ${name}`,
    ...result,
  }))
}
