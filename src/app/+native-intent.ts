import '@/device/webLinks'

export { redirectSystemPath } from '@/shell/lastPage'
