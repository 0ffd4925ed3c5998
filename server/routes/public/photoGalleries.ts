import type { RouteFamily } from '../../context'

/** Photos shared by a link. */
export const publicPhotoGalleryRoutes: RouteFamily = () => {}
