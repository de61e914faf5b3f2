import type { AlarmRequest, AlarmResult } from '../alarms/alarm'
import type { AppCommand } from '../shortcuts/command-registry'
import type { TelemetryStatus } from '../telemetry/telemetry-status'
import { pushed, request } from './channel'

export const applicationChannels = {
  toggleFullScreen: request<() => void>('window:toggle-full-screen'),
  /** Ends every terminal on this computer, too. */
  terminateLocalBackendAndQuit: request<() => void>('application:terminate-local-backend-and-quit'),
  writeClipboardText: request<(text: string) => void>('clipboard:write-text'),
  /** PNG or JPEG. */
  writeClipboardImage: request<(data: Uint8Array) => void>('clipboard:write-image'),
  openExternalURL: request<(url: string) => void>('external:open-url'),
  showAlarm: request<(alarm: AlarmRequest) => AlarmResult>('alarms:show'),
  getApplicationUpdateState: request<() => null>('application-update:get-state'),
  getApplicationUpdateNotice: request<() => null>('application-update:get-notice'),
  getTelemetryStatus: request<() => TelemetryStatus>('telemetry:get-status'),
}

export const applicationPushes = {
  onAppCommandRequested: pushed<AppCommand>('command:execute'),
  /** A step, or 0 for the original size. */
  onAppearanceZoomRequested: pushed<1 | -1 | 0>('appearance:zoom'),
}
