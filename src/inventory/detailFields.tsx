/** Fields for a property's details, for forms outside the editor. */
export { DayDetail } from './editor/details'
export { ObservedFacts } from './editor/ObservedFacts'
