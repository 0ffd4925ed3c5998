import { checkedTags } from './pageLibrary'
import { panoramaLibraryUrl } from './settings'

/** Of the files of Pannellum 2.5.6: another address has to serve exactly these. */
export const PANORAMA_LIBRARY_HASHES = {
  'pannellum.css': 'sha384-02yn80EH0cF+s23taAmuhEZ04p3CTbQvV0QZMr2reUxajpfvcLNKlzsPkZwx14mf',
  'pannellum.js': 'sha384-S5+w/JlcNAOymqXGNrvzn2F++XsaHTJdex6KE5VbKryfFgqJiRUJOgOkUqaiOZTf',
}

/** What the page of a 360-degree view has in its head, as with the map's library. */
export const panoramaLibraryTags = (address = panoramaLibraryUrl): string =>
  address
    ? checkedTags(address, PANORAMA_LIBRARY_HASHES)
    : `<style>${inlineText('pannellum/build/pannellum.css')}</style><script>${inlineText('pannellum/build/pannellum.js')}</script>`
