/** Fields for a property's details, for forms outside the editor. */
export { DayDetail, YesNoDetail } from './editor/details'
