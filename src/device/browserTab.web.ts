export { openUrl as openBrowserTab } from './openUrl'
