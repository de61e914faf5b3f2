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
export function forgetMaximisedWindows(): void {
  const file = join(profileFolder(), 'Default', 'Preferences')
  try {
    const preferences = JSON.parse(readFileSync(file, 'utf8')) as ChromiumPreferences
    const places = Object.values(preferences.browser?.app_window_placement ?? {})
    if (!places.some(({ maximized }) => maximized)) return
    for (const place of places) place.maximized = false
    writeFileSync(`${file}.new`, JSON.stringify(preferences), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  } catch {
    // There is none before the first start, and no window place is worth a start that fails.
  }
}

interface ChromiumPreferences {
  browser?: { app_window_placement?: Record<string, { maximized?: boolean }> }
}
