import { pushed, request } from './channel'

/** How a Mac's user lets the service read all files. */
export const fileAccessChannels = {
  /** Shows the guide beside the system's settings. Rejects on other systems than macOS. */
  openLocalAppDataAccessSettings: request<() => void>('privacy:open-app-data-settings'),
  /** Only the guide itself may ask for this and for what follows. */
  reopenLocalAppDataAccessSettings: request<() => void>('privacy:reopen-app-data-settings'),
  /** After `true` nobody is asked again. */
  finishLocalAppDataAccessGuide: request<(completed?: boolean) => void>('privacy:finish-app-data-guide'),
}

/** A notice of the guide: its user drags the service towards the system's settings. */
export const APP_DATA_DRAG_STARTED = 'privacy:start-app-data-drag'

export const fileAccessPushes = {
  onLocalAppDataAccessGuideClosed: pushed('privacy:app-data-guide-closed'),
}
