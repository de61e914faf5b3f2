import { openFile } from '../../shell/desktop'

/** The page of the system's settings that lets programs read every file. */
const FULL_DISK_ACCESS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_AllFiles'

export async function openFileAccessSettings(): Promise<void> {
  if (process.platform !== 'darwin') {
    throw new Error('App-data privacy settings are only available on macOS.')
  }
  await openFile(FULL_DISK_ACCESS)
}
