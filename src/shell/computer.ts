import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** The folder that holds the application and its resources, seen from the core's program in "app/core". */
const programFolder = fileURLToPath(new URL('../..', import.meta.url))

/** A build inside its checkout is not packaged. */
export function isPackaged(): boolean {
  return !existsSync(join(programFolder, '../package.json'))
}

export function resourcesFolder(): string {
  return join(programFolder, 'resources')
}

export function applicationDataFolder(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support')
  return freedesktopFolder('XDG_CONFIG_HOME', '.config')
}

/** Of all programs, each of which has a folder there. */
export function cachesFolder(): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library/Caches')
  return freedesktopFolder('XDG_CACHE_HOME', '.cache')
}

/** Not every program that sets the variable writes out a "~", and a relative path would mean another folder each time. */
export function freedesktopFolder(variable: string, usual: string): string {
  const folder = process.env[variable] ?? ''
  return isAbsolute(folder) ? folder : join(homedir(), usual)
}

export function downloadsFolder(): string {
  return xdgDownloadsFolder() ?? join(homedir(), 'Downloads')
}

/** The languages that the user has chosen for the system, best first, such as "de-AT". */
export function systemLanguages(): string[] {
  if (process.platform === 'darwin') {
    const { stdout } = spawnSync('/usr/bin/defaults', ['read', '-g', 'AppleLanguages'], { encoding: 'utf8' })
    return stdout?.match(/[\w-]+/g) ?? []
  }
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env
  const locales = [...(LANGUAGE ?? '').split(':'), LC_ALL || LC_MESSAGES || LANG || '']
  return locales
    .map(locale => locale.replace(/[.@].*/, '').replaceAll('_', '-'))
    .filter(language => language && language !== 'C' && language !== 'POSIX')
}

function xdgDownloadsFolder(): string | undefined {
  const file = join(applicationDataFolder(), 'user-dirs.dirs')
  if (process.platform === 'darwin' || !existsSync(file)) return undefined
  const folder = /^XDG_DOWNLOAD_DIR="(.*)"$/m.exec(readFileSync(file, 'utf8'))?.[1]
  return folder?.replace('$HOME', homedir())
}
