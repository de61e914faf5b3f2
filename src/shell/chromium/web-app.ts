import { createHash } from 'node:crypto'

/** Chromium maps this name to the page server of the day, so that the port may change at every start. */
export const PAGE_HOST = 'quillfen.localhost'

const APP_ID = base32(
  Buffer.concat([
    createHash('sha256').update('Quillfen Terminal').digest(),
    // Chromium's mark for an app that a server on this computer delivers.
    Buffer.from([0, 0, 2]),
  ]),
)

/** The origin of all window pages. It is the same in every installation, so what pages store stays theirs. */
export const APP_ORIGIN = `isolated-app://${APP_ID}`

export const MANIFEST_ID = `${APP_ORIGIN}/`

/** What window pages may do without a question. Chromium refuses everything else. */
export const GRANTED_PERMISSIONS = [
  // A window without a title bar needs it.
  'windowManagement',
  'clipboardReadWrite',
  'clipboardSanitizedWrite',
  'notifications',
  'audioCapture',
]

/** Every browser feature that is named nowhere here is off. */
const PAGE_FEATURES = [
  'clipboard-read',
  'clipboard-write',
  'controlled-frame',
  'cross-origin-isolated',
  'fullscreen',
  'window-management',
]

/** Sites in browser panes have these, too. */
const SITE_FEATURES = [
  'autoplay',
  'camera',
  'encrypted-media',
  'geolocation',
  'media-playback-while-not-visible',
  'microphone',
  'picture-in-picture',
]

export function webAppManifest(name: string, version: string): string {
  return JSON.stringify({
    name,
    short_name: name,
    version,
    id: '/',
    scope: '/',
    start_url: '/',
    display: 'standalone',
    display_override: ['unframed'],
    icons: [{ src: '/icon.svg', sizes: 'any', type: 'image/svg+xml', purpose: 'any' }],
    permissions_policy: Object.fromEntries([
      ...PAGE_FEATURES.map(feature => [feature, ['self']]),
      ...SITE_FEATURES.map(feature => [feature, ['*']]),
    ]),
  })
}

function base32(bytes: Uint8Array): string {
  const bits = [...bytes].map(byte => byte.toString(2).padStart(8, '0')).join('')
  return (bits.match(/.{1,5}/g) ?? [])
    .map(group => 'abcdefghijklmnopqrstuvwxyz234567'[Number.parseInt(group.padEnd(5, '0'), 2)])
    .join('')
}
