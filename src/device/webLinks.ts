import { setSectorMaps, setWebOrigin } from '@/domain'
import { sectorMapsBuilder, sectorMapsUrl, webOrigin } from './settings'

// Imported for its effect by whatever opens links first: they are judged and built by the settings of this build.
setWebOrigin(webOrigin)
setSectorMaps(sectorMapsUrl, sectorMapsBuilder)
