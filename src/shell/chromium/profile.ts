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
