import { setPhotoServer, setSectorMaps, setWebOrigin } from '@/domain'
import { API_URL, sectorMapsBuilder, sectorMapsUrl, webOrigin } from './settings'

// Imported for its effect by whatever opens links first: they are judged and built by the settings of this build.
setWebOrigin(webOrigin)
setPhotoServer(API_URL)
setSectorMaps(sectorMapsUrl, sectorMapsBuilder)
