import { FadeInDown } from 'react-native-reanimated'

const STAGGERED_ROWS = 10

/** The entering animation of a list's row: the first rows appear one after another, all others together. */
export const staggeredFade = (index: number) => FadeInDown.delay(30 * Math.min(index, STAGGERED_ROWS))
