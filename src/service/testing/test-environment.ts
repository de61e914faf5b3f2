import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'

/** In the home folder: a line for each address or file that was given to the desktop. */
export const OPENED_LOG = '.opened'

/** In the home folder, and first on the PATH. */
export const STAND_INS = '.stand-ins'

/** Made from nothing, so that no test reaches the desktop, services, keys or agents of the person who runs it. */
export function testEnvironment(home: string): Record<string, string> {
  const runtimeFolder = join(home, '.run')
  mkdirSync(runtimeFolder, { recursive: true, mode: 0o700 })
  // Without an address, programs would look for the real buses in their usual places.
  const deadBus = `unix:path=${join(runtimeFolder, 'no-bus')}`
  return {
    HOME: home,
    USER: userInfo().username,
    SHELL: '/bin/bash',
    LANG: 'C.UTF-8',
    PATH: `${writeStandIns(home)}:/usr/bin:/bin`,
    XDG_RUNTIME_DIR: runtimeFolder,
    DBUS_SESSION_BUS_ADDRESS: deadBus,
    DBUS_SYSTEM_BUS_ADDRESS: deadBus,
  }
}

/** What the test runner and the tours tell their own code. */
const OWN_VARIABLES = /^(VITEST|QUILLFEN_TEST_|(MODE|NODE_ENV|NO_COLOR)$)/

/** For this process itself, and so for every program that it starts without naming an environment. */
export function enterTestEnvironment(home: string): void {
  for (const name of Object.keys(process.env)) if (!OWN_VARIABLES.test(name)) delete process.env[name]
  Object.assign(process.env, testEnvironment(home))
}

function writeStandIns(home: string): string {
  const folder = join(home, STAND_INS)
  // The folder of Node.js itself may hold the person's own agents.
  const node = join(folder, 'node')
  if (existsSync(node)) return folder
  mkdirSync(folder, { recursive: true })
  symlinkSync(process.execPath, node)
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> "$HOME/${OPENED_LOG}"\n`, { mode: 0o755 })
  return folder
}
