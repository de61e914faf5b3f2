import type { SiteRight } from '../browser-page'
import { browserSession } from '../chromium/browser'
import { APP_ORIGIN } from '../chromium/web-app'

/** What Chromium calls the rights that a site gets through the application around it. */
const LENT = { microphone: 'microphone', camera: 'camera', location: 'geolocation' } as const

/** The application itself only records what its user says. */
const OWN_RIGHTS: readonly SiteRight[] = ['microphone']

let last = Promise.resolve()

/**
 * Chromium gives a site no more than the application has, and does not say whether a site that asks for a device
 * wants to hear or to see. So for the moment of `allow` the application has exactly what the site may use.
 */
export function lendRights(rights: readonly SiteRight[], allow: () => Promise<unknown>): Promise<void> {
  const lending = last.then(async () => {
    await changeOwnRights(OWN_RIGHTS, rights)
    try {
      await allow()
    } finally {
      await changeOwnRights(rights, OWN_RIGHTS)
    }
  })
  last = lending.catch(() => {})
  return lending
}

/** Leaves alone what stays as it is: whatever the window records would end when its right is only set anew. */
async function changeOwnRights(from: readonly SiteRight[], to: readonly SiteRight[]): Promise<void> {
  const browser = await browserSession()
  for (const right of ['microphone', 'camera', 'location'] as const) {
    if (from.includes(right) === to.includes(right)) continue
    await browser.send('Browser.setPermission', {
      origin: APP_ORIGIN,
      permission: { name: LENT[right] },
      setting: to.includes(right) ? 'granted' : 'denied',
    })
  }
}
