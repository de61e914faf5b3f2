import { type Pushes, pushes, type Requests, requests } from '../domain/channels/channels'
import { APP_DATA_DRAG_STARTED } from '../domain/channels/file-access-channels'
import { NETWORK_CHANGED } from '../domain/channels/machine-channels'
import type { AppPreferences } from '../domain/preferences/app-preferences'
import { DRAWING_PAGE } from '../domain/previews/drawing-page'
import type { MachineEvent, ServiceEvent } from '../domain/service/service-event'
import type { InputMarker, TerminalInputResult } from '../domain/terminals/terminal-requests'
import type { UsageRangeDays, UsageRefresh } from '../domain/usage/usage-records'
import { on, presets, tell } from '../shell/page/channel'
import { filesAt, mediaAddress, mediaFrameUrl, mediaUrl, pathOf } from '../shell/page/files'
import { usersSite } from '../shell/page/keyboard'
import { initialLanguage } from './initial-language'
import { isShownMachine, request, showMachine } from './request'

type Asked = {
  // A call that promises its reply stands as it is, since taking it apart would lose its type parameters.
  [Member in keyof Requests]: ReturnType<Requests[Member]> extends Promise<unknown>
    ? Requests[Member]
    : (...words: Parameters<Requests[Member]>) => Promise<ReturnType<Requests[Member]>>
}

type Subscriptions = {
  [Member in keyof Pushes]: (listener: (value: Pushes[Member]) => void) => () => void
}

/** All that the main window's page can do outside itself. */
export interface Quilfen extends Omit<Asked, 'sendInput'>, Omit<Subscriptions, 'onServiceEvent'> {
  /** The page shows this machine from now on, connected or not. All further requests are about that one. */
  showMachine(machineId: string): void
  /** Follows the events of the machine that the page shows. */
  onServiceEvent(listener: (event: ServiceEvent) => void): () => void
  /** Rejects with the service's code in front when the pane is gone or control was lost. */
  sendInput(paneId: string, leaseEpoch: string, data: Uint8Array, inputMarker?: InputMarker): Promise<void>
  readonly initialLanguage: string
  /** The core's preferences when the page was loaded. */
  readonly initialPreferences: AppPreferences
  /** Whether this installation can look for its own updates. */
  readonly offersUpdates: boolean
  /** For frames that show drawings. Those of one address have a process of their own. */
  drawingURL(): string
  getPathForFile(file: File): Promise<string>
  /** Files of this computer, for a drag to other programs. */
  getFilesAtPaths(paths: readonly string[]): Promise<File[]>
  /** The site that has the user's keyboard, also while they answer what it asks. */
  getUsersSite(): HTMLElement | undefined
  startLocalAppDataAccessDrag(): void
  /** Follows the last answer of `canShowAlarms`. */
  getNotificationPermission(): string
  requestNotificationPermission(): Promise<string>
}

export function createQuilfen(): Quilfen {
  addEventListener('offline', () => tell(NETWORK_CHANGED, false))
  addEventListener('online', () => tell(NETWORK_CHANGED, true))
  const members: Record<string, unknown> = {}
  for (const [member, { name }] of Object.entries(requests)) {
    members[member] = (...words: unknown[]) => request(name, ...words)
  }
  for (const [member, { name }] of Object.entries(pushes)) {
    members[member] = (listener: (value: unknown) => void) => on(name, listener)
  }
  return Object.assign(members as unknown as Asked & Subscriptions, {
    connectLocal: (installUpdate = false) => request(requests.connectLocal.name, installUpdate),
    connectRemote: (profileId: string, installUpdate = false) =>
      request(requests.connectRemote.name, profileId, installUpdate),
    getUsageSnapshot: (rangeDays: UsageRangeDays, refresh: UsageRefresh = 'cached') =>
      request(requests.getUsageSnapshot.name, rangeDays, refresh),
    sendInput,
    showMachine,
    onServiceEvent: (listener: (event: ServiceEvent) => void) =>
      on(pushes.onServiceEvent.name, told => {
        const { machineId, event } = told as MachineEvent
        if (isShownMachine(machineId)) listener(event)
      }),
    initialLanguage: initialLanguage(),
    initialPreferences: presets.preferences,
    offersUpdates: presets.offersUpdates,
    drawingURL: () => mediaFrameUrl(DRAWING_PAGE),
    getPathForFile: pathOf,
    getFilesAtPaths: filesAt,
    getUsersSite: usersSite,
    startLocalAppDataAccessDrag: () => tell(APP_DATA_DRAG_STARTED),
    mediaSource: async (...wanted: [path: string, transferId: string, isAskedFor: boolean]) =>
      mediaUrl((await request(requests.mediaSource.name, ...wanted)) as string),
    releaseMediaSource: (url: string) => request(requests.releaseMediaSource.name, mediaAddress(url)),
    ...notificationPermission(),
  }) as Quilfen
}

/** Chromium grants it also where the desktop has no place for notifications. Only the core can find that out. */
function notificationPermission() {
  let hasPlace = true
  const canShowAlarms = async () => {
    hasPlace = (await request(requests.canShowAlarms.name)) === true
    return hasPlace
  }
  return {
    canShowAlarms,
    getNotificationPermission: () => (hasPlace ? Notification.permission : 'denied'),
    requestNotificationPermission: async () =>
      (await canShowAlarms()) ? Notification.requestPermission() : 'denied',
  }
}

async function sendInput(...words: Parameters<Requests['sendInput']>): Promise<void> {
  const result: unknown = await request(requests.sendInput.name, ...words)
  if (!isTerminalInputResult(result)) throw new Error('Invalid terminal input response.')
  if (result.accepted) return
  throw new Error(
    result.error === 'ENTITY_NOT_FOUND'
      ? 'ENTITY_NOT_FOUND: terminal pane is stale'
      : 'CONTROL_LEASE_REQUIRED: terminal control must be reacquired',
  )
}

function isTerminalInputResult(value: unknown): value is TerminalInputResult {
  if (typeof value !== 'object' || value === null || !('accepted' in value)) return false
  if (value.accepted === true) return true
  return (
    value.accepted === false &&
    'error' in value &&
    (value.error === 'ENTITY_NOT_FOUND' || value.error === 'CONTROL_LEASE_REQUIRED')
  )
}
