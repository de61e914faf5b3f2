import {
  existsSync,
  mkdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { hostname } from 'node:os'
import { dirname, join } from 'node:path'
import { isOnNetworkDrive, parseMounts } from '../../domain/files/mounts'

let dataFolder = ''

/** The browser lives in the application's folder. */
export function setDataFolder(folder: string): void {
  dataFolder = folder
}

export function inDataFolder(name: string): string {
  return join(dataFolder, name)
}

/** Everything that Chromium keeps, apart from its caches. */
export function profileFolder(): string {
  return inDataFolder('Chromium')
}

/**
 * A Chromium that ends suddenly leaves a lock with the name of its computer. Once that has another name, or the home folder
 * was moved to another computer, the next one would take the profile for one in use there. On a network drive it may be.
 */
export function forgetFormerComputer(): void {
  const lock = join(profileFolder(), 'SingletonLock')
  try {
    const [, computer] = /^(.*)-\d+$/.exec(readlinkSync(lock)) ?? []
    if (computer === hostname()) return
    const mounts = process.platform === 'linux' ? readFileSync('/proc/self/mounts', 'utf8') : ''
    if (!isOnNetworkDrive(parseMounts(mounts), realpathSync(profileFolder()))) rmSync(lock)
  } catch {
    // Usually there is none.
  }
}

/**
 * Chromium opens a window maximised when the last one was, and then loses the place that it is given: the window
 * manager is still restoring the window. Before an encrypted page sends a form to one that is not, Chromium would warn
 * where only its own windows show that, and the form would wait for ever.
 */
export function adaptPreferences(): void {
  const file = join(profileFolder(), 'Default', 'Preferences')
  try {
    const preferences = existsSync(file)
      ? (JSON.parse(readFileSync(file, 'utf8')) as ChromiumPreferences)
      : {}
    const places = Object.values(preferences.browser?.app_window_placement ?? {})
    const { profile } = preferences
    if (profile?.mixed_forms_warnings === false && !places.some(({ maximized }) => maximized)) return
    for (const place of places) place.maximized = false
    preferences.profile = { ...profile, mixed_forms_warnings: false }
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
    writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  } catch {
    // Neither is worth a start that fails.
  }
}

interface ChromiumPreferences {
  browser?: { app_window_placement?: Record<string, { maximized?: boolean }> }
  profile?: { mixed_forms_warnings?: boolean }
}
