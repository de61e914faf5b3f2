import type { BusObject } from './session-bus'

const SETTINGS: BusObject = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.Settings',
}

/** Whether a Linux desktop tells programs its scheme. Else Chromium goes by its own theme, which we may have chosen. */
export async function doesDesktopTellScheme(): Promise<boolean> {
  const { callBus } = await import('./session-bus')
  return callBus(SETTINGS, 'Read', 'ss', 'org.freedesktop.appearance', 'color-scheme').then(
    () => true,
    () => false,
  )
}
