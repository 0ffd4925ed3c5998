import { checkedTags } from './pageLibrary'
import { mapLibraryUrl } from './settings'

/** Of the files of Leaflet 1.9.4: another address has to serve exactly these. */
export const MAP_LIBRARY_HASHES = {
  'leaflet.css': 'sha384-sHL9NAb7lN7rfvG5lfHpm643Xkcjzp4jFvuavGOndn6pjVqS6ny56CAt3nsEVT4H',
  'leaflet.js': 'sha384-cxOPjt7s7Iz04uaHJceBmS+qpjv2JkIHNVcuOrM+YHwZOmJGBXI00mdUXEq65HTH',
}

/** What a page with a map has in its head. The library comes with the app unless the build names an address. */
export const mapLibraryTags = (address = mapLibraryUrl): string =>
  address
    ? checkedTags(address, MAP_LIBRARY_HASHES)
    : `<style>${inlineText('leaflet/dist/leaflet.css')}</style><script>${inlineText('leaflet/dist/leaflet.js')}</script>`
