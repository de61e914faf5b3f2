import type { AppCommand } from '../shortcuts/command-registry'
import { pushed, request } from './channel'

export const applicationChannels = {
  toggleFullScreen: request<() => void>('window:toggle-full-screen'),
  /** Shows for a moment where the user has got to. */
  showNavigationHUD: request<(title: string, label: string) => void>('navigation-hud:show'),
  /** Ends every terminal on this computer, too. */
  terminateLocalBackendAndQuit: request<() => void>('application:terminate-local-backend-and-quit'),
  writeClipboardText: request<(text: string) => void>('clipboard:write-text'),
  /** PNG or JPEG. */
  writeClipboardImage: request<(data: Uint8Array) => void>('clipboard:write-image'),
  openExternalURL: request<(url: string) => void>('external:open-url'),
  /** Whether this computer lets the application record. Asks its user where the system does so. */
  requestMicrophoneAccess: request<() => boolean>('transcription:request-microphone-access'),
}

export const applicationPushes = {
  onAppCommandRequested: pushed<AppCommand>('command:execute'),
  /** A step, or 0 for the original size. */
  onAppearanceZoomRequested: pushed<1 | -1 | 0>('appearance:zoom'),
  /** Another main window has closed. What its user has not saved, sent or discarded can be taken. */
  onWindowClosed: pushed('window:closed'),
}
