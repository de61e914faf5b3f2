import { spawnSync } from 'node:child_process'
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'

/** What the packages of key stores register on Linux desktops. */
const KEY_STORE = /freedesktop\.secrets|secretservice|kwallet/i

/**
 * Whether this machine seems to have a key store for this user. Only its use can tell for certain, and would load a
 * library for everybody whose sign-ins never continue elsewhere.
 */
export function hasKeyStore(): boolean {
  if (process.platform === 'darwin') return isAtDesktop()
  const { DBUS_SESSION_BUS_ADDRESS: bus = '', XDG_DATA_DIRS } = process.env
  const socket = /\bpath=([^,;]+)/.exec(bus)?.[1]
  if (!bus || (socket && !existsSync(decodeURIComponent(socket)))) return false
  return (XDG_DATA_DIRS || '/usr/local/share:/usr/share')
    .split(':')
    .map(folder => join(folder, 'dbus-1/services'))
    .some(folder => existsSync(folder) && readdirSync(folder).some(name => KEY_STORE.test(name)))
}

/** The keychain of a Mac that is only reached over SSH is locked. */
function isAtDesktop(): boolean {
  const { stdout } = spawnSync('/bin/launchctl', ['managername'], { encoding: 'utf8' })
  return !/^Background$/m.test(stdout)
}
