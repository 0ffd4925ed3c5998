export type { DialogButton, DialogOptions } from './dialogQueue'
/** A browser has no alert dialog with buttons of one's own: `DialogHost` draws it. */
export { openDialog as showDialog } from './dialogQueue'
