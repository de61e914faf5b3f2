import { accessSync, constants, existsSync, mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Installation, Program } from './installation'
import { outputOf, run } from './run-command'
import type { ServiceManager } from './service-manager'

const UNITS: Record<Program, string> = {
  service: 'quilfen-service.service',
  keeper: 'quilfen-session-keeper.service',
}

const UNIT_FOLDER = '.config/systemd/user'
const WANTED_FOLDER = `${UNIT_FOLDER}/default.target.wants`

/** Shells wait for it. */
const LONGEST_ANSWER_MS = 1000

/**
 * Two units: were there one, every restart of the service would end all terminals. The service starts the keeper when
 * it needs it.
 */
export function systemdUnits({ commands }: Installation): ServiceManager {
  const folder = join(homedir(), UNIT_FOLDER)
  const wanted = join(homedir(), WANTED_FOLDER, UNITS.service)
  // A program that needs too much memory, in a terminal or a step of a workflow, must not take the others with it.
  // A home folder may come to another system with these files, and nobody there has allowed the lingering.
  const texts: Record<Program, string> = {
    service: `[Unit]
Description=Quillfen service
StartLimitIntervalSec=0

[Service]
ExecStartPre=-loginctl enable-linger
ExecStart=${commands.service.map(quoted).join(' ')}
Restart=on-failure
RestartSec=1
OOMPolicy=continue
`,
    keeper: `[Unit]
Description=Quillfen session keeper

[Service]
ExecStart=${commands.keeper.map(quoted).join(' ')}
OOMPolicy=continue
Delegate=memory
`,
  }
  return {
    isRegistered: () => existsSync(join(folder, UNITS.service)),
    async register() {
      for (const program of ['service', 'keeper'] as const) {
        writeFileSync(join(folder, UNITS[program]), texts[program])
      }
      rmSync(wanted, { force: true })
      symlinkSync(join('..', UNITS.service), wanted)
      await systemctl('daemon-reload')
    },
    unregister() {
      for (const path of [wanted, join(folder, UNITS.service), join(folder, UNITS.keeper)]) {
        rmSync(path, { force: true })
      }
    },
    start: program => systemctl('start', UNITS[program]),
    stop: program => systemctl('stop', UNITS[program]),
    async variables() {
      const words = ['--user', 'show-environment']
      const listing = await outputOf('systemctl', words, managersEnvironment(), LONGEST_ANSWER_MS)
      // What has to stand in quotes comes from profiles, which every shell reads for itself.
      const lines = listing.matchAll(/^(\w+)=(?!\$')(.*)$/gm)
      return Object.fromEntries([...lines].map(([, name, value]) => [name, value]))
    },
  }
}

/** Without lingering, the end of the user's last login would end the manager and all terminals with it. */
export async function keepsProgramsAfterLogout(): Promise<boolean> {
  try {
    await systemctl('show-environment')
    await run('loginctl', ['enable-linger'])
    // On some machines the folder belongs to root, since another installer has made it.
    const folder = join(homedir(), WANTED_FOLDER)
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
    return true
  } catch {
    return false
  }
}

function systemctl(...words: string[]): Promise<void> {
  return run('systemctl', ['--user', ...words], managersEnvironment())
}

/** Logins over SSH do not always name the folder through which the manager is reached. */
function managersEnvironment(): NodeJS.ProcessEnv {
  return { XDG_RUNTIME_DIR: `/run/user/${process.getuid!()}`, ...process.env }
}

function quoted(word: string): string {
  return `"${word.replaceAll('%', '%%').replaceAll(/["\\]/g, '\\$&')}"`
}
