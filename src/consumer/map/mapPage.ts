import { mapLibraryTags } from '@/device/mapLibrary'
import { mapTilerUrl, osmTilesUrl } from '@/device/settings'
import { formatPriceShort, scriptJson } from '@/domain'

export interface MapPoint {
  /** Told when the marker is tapped. */
  id: string
  lat: number
  lng: number
  /** Makes the marker a pill with these words; without it, it is a dot. */
  label?: string
  title?: string
}

/** A home as the map search gives it. */
export interface MapListing {
  id: string
  slug: string
  latitude?: number | null
  longitude?: number | null
  price: number
  title: string
}

/** Price markers for the homes whose place is known. */
export const toPoints = (rows: readonly MapListing[]): MapPoint[] =>
  rows.flatMap(({ id, latitude, longitude, price, title }) =>
    latitude == null || longitude == null
      ? []
      : [{ id, lat: latitude, lng: longitude, label: formatPriceShort(price), title }],
  )

export type MapTiler = { configured?: boolean; apiKey?: string | null; style?: string | null }

/** Where the map's pictures come from, who asks to be named for them, and whether they lack a dark form. */
export function tileSource(maptiler: MapTiler | undefined, dark: boolean) {
  if (!maptiler?.configured || !maptiler.apiKey)
    return { tiles: `${osmTilesUrl}/{z}/{x}/{y}.png`, credit: '© OpenStreetMap contributors', dimmed: dark }
  const style = encodeURIComponent((maptiler.style || 'streets-v2') + (dark ? '-dark' : ''))
  const key = encodeURIComponent(maptiler.apiKey)
  return {
    tiles: `${mapTilerUrl}/maps/${style}/{z}/{x}/{y}.png?key=${key}`,
    credit: '© MapTiler © OpenStreetMap contributors',
    dimmed: false,
  }
}

const STYLES = `
html, body, #map { height: 100%; margin: 0; -webkit-tap-highlight-color: transparent }
.place { width: 0; height: 0 }
.pill, .dot { position: absolute; transform: translate(-50%, -50%); background: #4F46E5; cursor: pointer }
.pill { padding: 4px 8px; border: 2px solid #fff; border-radius: 999px; box-shadow: 0 4px 12px rgba(79,70,229,.4);
  color: #fff; font: bold 11px/1.3 system-ui, sans-serif; white-space: nowrap }
.pill::after { content: ''; position: absolute; inset: -9px -4px }
.pill:active { background: #312E81 }
.pill.small { padding: 0; width: 11px; height: 11px; font-size: 0 }
.dimmed .leaflet-tile-pane { filter: invert(1) hue-rotate(180deg) brightness(.85) contrast(.85) }
.dot { box-sizing: content-box; width: 14px; height: 14px; border: 3px solid #fff; border-radius: 50%;
  box-shadow: 0 2px 8px rgba(15,23,42,.4) }
`

const SCRIPT = `
const center = [page.center.lat, page.center.lng]
const map = L.map('map', { zoomControl: false, attributionControl: false }).setView(center, page.zoom)
L.tileLayer(page.tiles, { maxZoom: 19 }).addTo(map)
const pills = []
for (const point of page.points) {
  const mark = document.createElement('div')
  mark.className = point.label ? 'pill' : 'dot'
  mark.textContent = point.label || ''
  const at = [point.lat, point.lng]
  const marker = L.marker(at, { icon: L.divIcon({ className: 'place', html: mark, iconSize: null }) })
    .on('click', () => window.ReactNativeWebView && window.ReactNativeWebView.postMessage(point.id))
    .addTo(map)
  if (point.label) pills.push({ at, mark, marker, width: point.label.length * 6.6 + 22 })
}
if (page.radiusKm)
  L.circle(center, { radius: page.radiusKm * 1000, color: '#4F46E5', weight: 1, fillOpacity: 0.08 }).addTo(map)
if (page.points.length > 1)
  map.fitBounds(page.points.map(({ lat, lng }) => [lat, lng]), { padding: [40, 40], maxZoom: 15, animate: false })

// Where pills would lie over each other the first one keeps its words; the others are small until one zooms in.
function makeRoom() {
  const shown = []
  for (const pill of pills) {
    const { x, y } = map.project(pill.at, map.getZoom())
    const covered = shown.some((other) =>
      Math.abs(other.y - y) < 25 && Math.abs(other.x - x) < (other.width + pill.width) / 2)
    if (!covered) shown.push({ x, y, width: pill.width })
    pill.mark.className = covered ? 'pill small' : 'pill'
    pill.marker.setZIndexOffset(covered ? 0 : 1000)
  }
}
map.on('zoomend', makeRoom)
makeRoom()
`

type MapPage = {
  points: readonly MapPoint[]
  center: { lat: number; lng: number }
  zoom: number
  tiles: string
  dark: boolean
  dimmed?: boolean
  radiusKm?: number
}

/** The whole page of a map. Whatever records say stands in it as data and is shown as plain text. */
export function mapPage({ points, dark, dimmed, ...view }: MapPage): string {
  // Their names stay behind: nothing on the map shows them.
  const page = { ...view, points: points.map(({ title: _, ...point }) => point) }
  return `<!doctype html><html><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, maximum-scale=1, user-scalable=no">
${mapLibraryTags()}
<style>${STYLES} html, body, #map { background: ${dark ? '#0B0D17' : '#EEF1F5'} }</style></head>
<body${dimmed ? ' class="dimmed"' : ''}><div id="map"></div><script>const page = ${scriptJson(page)}
${SCRIPT}</script></body></html>`
}
