import { setWebOrigin } from '@/domain'
import { webOrigin } from './settings'

// Imported for its effect by whatever opens links first: they are judged by the site this build belongs to.
setWebOrigin(webOrigin)
