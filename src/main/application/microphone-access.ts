import type { AppWindow } from '../../shell/app-window'
import { canRecord, openFile } from '../../shell/desktop'

const MICROPHONE_SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone'

/** Only a Mac asks its user. After a refusal it never asks again, so this leads to where the user can change it. */
export async function requestMicrophoneAccess(window: AppWindow): Promise<boolean> {
  if (window.role !== 'main') throw new Error('Microphone access is unavailable from this window.')
  if (process.platform !== 'darwin' || (await canRecord(window))) return true
  await openFile(MICROPHONE_SETTINGS)
  return false
}
