import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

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
 * Chromium opens a window maximised when the last one was, and then loses the place that it is given: the window
 * manager is still restoring the window.
 */
export function forgetWindowPlaces(): void {
  const file = join(profileFolder(), 'Default', 'Preferences')
  const preferences = readPreferences(file)
  if (!preferences?.browser?.app_window_placement) return
  delete preferences.browser.app_window_placement
  writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 })
  renameSync(`${file}.new`, file)
}

/** Undefined before the first start, and when Chromium will have to begin them anew. */
function readPreferences(file: string): { browser?: { app_window_placement?: unknown } } | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return undefined
  }
}
