import { createContext } from 'react'

/** Whether a field that is there can have the keyboard: in a window that is still opening the phone shows none. */
export const TakesFocus = createContext(true)
