import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { SavedMachines } from '../../src/main/machines/saved-machines'
import { secrets } from '../../src/shell/secrets/secrets'
import type { AppOptions } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { sshClientAccount } from './pretend-account'
import type { SSHHost } from './ssh-host'

/** The options of an application whose ssh has an account of its own, and which has saved these hosts. */
export function withServers(hosts: SSHHost[], options: AppOptions = {}): AppOptions {
  const variables = { ...options.variables }
  return {
    ...options,
    variables,
    prepare(home) {
      Object.assign(variables, sshClientAccount(home).environment)
      const { profiles, overrides } = savedMachinesIn(home)
      for (const [index, host] of hosts.entries()) {
        const profile = host.profile({ displayName: `Server ${index + 1}` })
        profiles.save(profile)
        overrides.save(host.override(profile))
      }
      return options.prepare?.(home)
    },
  }
}

/** Switches to the first of them, which has its service already. */
export async function showServer(window: DrivenWindow): Promise<void> {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-row', 'Server 1')
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', 'Server 1')
}

export function dataFolderIn(home: string): string {
  return join(home, '.config/Quilfen Terminal')
}

export function savedMachinesIn(home: string): SavedMachines {
  return new SavedMachines(dataFolderIn(home), secrets, async () => undefined)
}

/** For tests that upload the service. The application would do it itself, but without npm's cache. */
export async function makeRemoteArtifacts(): Promise<void> {
  await promisify(execFile)(process.execPath, ['scripts/remote-artifacts.mjs'])
}
