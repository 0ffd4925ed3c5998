/** Asks or tells something in a dialog, which `DialogHost` shows. */
export { openDialog as showDialog } from './dialogQueue'
