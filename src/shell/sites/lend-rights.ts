import type { SiteRight } from '../browser-page'
import { browserSession } from '../chromium/browser'
import { APP_ORIGIN } from '../chromium/web-app'
import { openWindows } from '../window/application-window'

export type DeviceRight = Extract<SiteRight, 'microphone' | 'camera'>

/** The application itself only records what its user says. */
const OWN_RIGHTS: readonly DeviceRight[] = ['microphone']

let last = Promise.resolve()

/**
 * Chromium gives a site no more than the application has, and does not say whether a site that asks for a device
 * wants to hear or to see. So for the moment of `allow` the application has exactly what the site may use.
 */
export function lendRights(rights: readonly DeviceRight[], allow: () => Promise<unknown>): Promise<void> {
  const lending = last.then(async () => {
    // A recording ends with its right, and the user speaks on whatever a site wants.
    if (!rights.includes('microphone')) await untilSilent()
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

async function untilSilent(): Promise<void> {
  const windows = openWindows.filter(({ role }) => role !== 'panel')
  await Promise.allSettled(windows.map(({ contents }) => contents.ask('shell:until-silent')))
}

/** Leaves alone what stays as it is: whatever the window records would end when its right is only set anew. */
async function changeOwnRights(from: readonly DeviceRight[], to: readonly DeviceRight[]): Promise<void> {
  const browser = await browserSession()
  for (const name of ['microphone', 'camera'] as const) {
    if (from.includes(name) === to.includes(name)) continue
    const setting = to.includes(name) ? 'granted' : 'denied'
    await browser.send('Browser.setPermission', { origin: APP_ORIGIN, permission: { name }, setting })
  }
}
