/** The brand's colours: `ink` for text, `paper` for the page behind `surface`, `line` for borders. */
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
