export { scanDocument } from './documentScanner.web'
