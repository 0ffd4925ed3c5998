import { type ColorRole, darkColors, lightColors } from './theme'

/** Words need more contrast than the dots, icons and tints that a role's colour is made for. */
const WORDS: Record<'light' | 'dark', Partial<Record<ColorRole, string>>> = {
  light: {
    success: '#047857',
    warning: '#92400E',
    accent: '#92400E',
    danger: '#BE123C',
    info: '#0369A1',
    subtle: '#64748B',
  },
  dark: { subtle: '#8791AD' },
}

/** The colour of words: a theme role's readable one, any other as it is. */
export function inkOf(color: ColorRole | (string & {}), isDark: boolean): string {
  const colors = isDark ? darkColors : lightColors
  if (!(color in colors)) return color
  const role = color as ColorRole
  return WORDS[isDark ? 'dark' : 'light'][role] ?? colors[role]
}

type Rgb = [number, number, number]

const parse = (hex: string): Rgb => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as Rgb
const mix = (over: Rgb, ground: Rgb, share: number): Rgb =>
  over.map((value, i) => Math.round(value * share + ground[i]! * (1 - share))) as Rgb
const toHex = (rgb: Rgb) => `#${rgb.map((value) => value.toString(16).padStart(2, '0')).join('')}`

function luminance(rgb: Rgb): number {
  const [r, g, b] = rgb.map((value) => {
    const part = value / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  }) as Rgb
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

export function contrast(a: string, b: string): number {
  const [low, high] = [luminance(parse(a)), luminance(parse(b))].sort((x, y) => x - y) as [number, number]
  return (high + 0.05) / (low + 0.05)
}

const READABLE = 4.5
const WHITE = '#FFFFFF'
const NIGHT = '#0F172A'
const TINT = 0x22 / 255

/** The colour, mixed with as little of another as makes it readable beside a third. */
function shaded(color: string, towards: string, beside: string): string {
  let result = color
  for (let share = 0.95; share > 0 && contrast(result, beside) < READABLE; share -= 0.05)
    result = toHex(mix(parse(color), parse(towards), share))
  return result
}

const known = new Map(
  (['success', 'warning', 'danger', 'info'] as const).map((role) => [
    `${lightColors[role]} false`,
    WORDS.light[role]!,
  ]),
)

/** Reads the table first: badges stand in rows of long lists. */
function remember(key: string, make: () => string): string {
  const found = known.get(key) ?? make()
  known.set(key, found)
  return found
}

/** The colour for words on their own colour's tint: darker, on a dark page lighter. */
export const inkOnTint = (color: string, isDark: boolean): string =>
  remember(`${color} ${isDark}`, () => {
    const surface = parse(isDark ? darkColors.surface2 : lightColors.bg)
    return shaded(color, isDark ? WHITE : NIGHT, toHex(mix(parse(color), surface, TINT)))
  })

/** The colour as a ground on which white words can be read. */
export const groundForWhite = (color: string): string =>
  remember(`${color} ground`, () => shaded(color, NIGHT, WHITE))

const PALE = 2.4

/** A solid ground and its words: white on the colour a little darker, but amber would turn brown and gets dark words. */
export const solidColors = (color: string) =>
  contrast(WHITE, color) < PALE
    ? { ground: color, words: NIGHT }
    : { ground: groundForWhite(color), words: WHITE }
