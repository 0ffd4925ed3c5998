export { fontFaces } from './faces'
