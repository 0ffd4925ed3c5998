export const BRAND = {
  primary: '#4F46E5',
  accent: '#F59E0B',
  ink: '#0F172A',
  paper: '#F7F8FC',
  surface: '#FFFFFF',
  line: '#E4E7F0',
} as const

/** Design tokens of the app and the web workspace: sizes in points, durations in milliseconds. */
export const DESIGN = {
  spacing: [0, 4, 8, 12, 16, 20, 24, 32, 40, 48, 64, 80],
  radius: { sm: 10, md: 14, lg: 18, xl: 24 },
  motion: { fast: 140, normal: 220, reveal: 480 },
  touchTarget: 44,
} as const

const FLOOR_LABELS = new Map([
  ['', 'Floor not recorded'],
  ['0', 'Ground floor'],
  ['GF', 'Ground floor'],
  ['FF', '1st floor'],
  ['SF', '2nd floor'],
  ['TF', 'Top floor'],
  ['TOP', 'Top floor'],
  ['1', '1st floor'],
  ['2', '2nd floor'],
  ['3', '3rd floor'],
])

export function floorLabel(floor?: string | null): string {
  const value = floor ?? ''
  return FLOOR_LABELS.get(value) ?? (/^[0-9]+$/.test(value) ? `${value}th floor` : value.replaceAll('_', ' '))
}

const EXTENSION_ADDRESS = /\b(?:chrome-extension|moz-extension|safari-web-extension):\/\//
const WEB_ADDRESS = /https?:\/\//

/** Tells errors thrown inside a browser extension from our own, by the stack of the report. */
export function errorOrigin(stack?: string | null): 'BROWSER_EXTENSION' | 'FIRST_PARTY' {
  const frames = (stack ?? '').split('\n').filter((line) => /^\s*at\s/.test(line))
  const foreign = frames.every((frame) => EXTENSION_ADDRESS.test(frame) && !WEB_ADDRESS.test(frame))
  return frames.length > 0 && foreign ? 'BROWSER_EXTENSION' : 'FIRST_PARTY'
}
