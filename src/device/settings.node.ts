// Replaces settings.ts in tests, with values that keep them off the network.
const { env } = process

/** Each process has a server port of its own, so that test files can run side by side. */
export const serverPort = 20000 + (process.pid % 10000)

export const API_URL = env.EXPO_PUBLIC_API_URL ?? `http://127.0.0.1:${serverPort}/api`
export const webOrigin = env.EXPO_PUBLIC_WEB_ORIGIN ?? 'https://quorvane.test'
export const pushProjectId = env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? 'push-project'
export const appVersion = env.EXPO_PUBLIC_APP_VERSION ?? '1.0.0'
export const sectorMapsUrl = env.EXPO_PUBLIC_SECTOR_MAPS_URL || 'https://sector-maps.test'
export const sectorMapsBuilder = env.EXPO_PUBLIC_SECTOR_MAPS_BUILDER || 'Gurugram'
export const META_WHATSAPP_BILLING =
  env.EXPO_PUBLIC_META_WHATSAPP_BILLING || 'https://business.facebook.com/billing_hub'
export const META_WHATSAPP_PRICING =
  env.EXPO_PUBLIC_META_WHATSAPP_PRICING || 'https://developers.facebook.com/docs/whatsapp/pricing'
export const eStampHost = env.EXPO_PUBLIC_E_STAMP_HOST || 'egrashry.nic.in'
export const tenantCheckHost = env.EXPO_PUBLIC_TENANT_CHECK_HOST || 'harsamay.gov.in'
export const mapTilerUrl = env.EXPO_PUBLIC_MAPTILER_URL || 'https://api.maptiler.com'
export const osmTilesUrl = env.EXPO_PUBLIC_OSM_TILES_URL || 'https://tile.openstreetmap.org'
export const mapLibraryUrl = env.EXPO_PUBLIC_MAP_LIBRARY_URL ?? ''
export const panoramaLibraryUrl = env.EXPO_PUBLIC_PANORAMA_LIBRARY_URL ?? ''
