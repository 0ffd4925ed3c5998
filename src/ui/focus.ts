import { createContext } from 'react'

/** Whether a field that is there can have the keyboard: in a window that is still opening the phone shows none. */
export const TakesFocus = createContext(true)

/** Whether the page is in front. Beneath another one it stays as it is, but the phone hides its sheets meanwhile. */
export const InFront = createContext(true)
