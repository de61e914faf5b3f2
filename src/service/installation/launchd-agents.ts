import { closeSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'
import { escapeMarkup } from '../../domain/escape-markup'
import { detachedPrograms, openLog } from './detached-programs'
import type { Installation, Program } from './installation'
import { run } from './run-command'
import type { ServiceManager } from './service-manager'

const LABELS: Record<Program, string> = {
  service: 'quilfen.service',
  keeper: 'quilfen.session-keeper',
}

const LAUNCHCTL = '/bin/launchctl'

/** For some seconds after an agent has ended, launchd takes no other one of its name. */
const LONGEST_REFUSAL_MS = 15_000

/**
 * Two agents: were there one, every restart of the service would end all terminals. What launchd does not get or refuses
 * to start runs without it.
 */
export function launchdAgents(installation: Installation): ServiceManager {
  const { commands, log } = installation
  const plistOf = (program: Program) => join(homedir(), 'Library/LaunchAgents', `${LABELS[program]}.plist`)
  const register = async () => {
    const domain = await presentDomain()
    const texts: Record<Program, string> = {
      service: agentText(LABELS.service, commands.service, log, domain, STARTED_AGAIN),
      keeper: agentText(LABELS.keeper, commands.keeper, log, domain),
    }
    try {
      mkdirSync(join(homedir(), 'Library/LaunchAgents'), { recursive: true })
      for (const program of ['service', 'keeper'] as const) writeFileSync(plistOf(program), texts[program])
    } catch (error) {
      // On some Macs the folder belongs to root, since an installer has made it.
      console.error(`launchd gets no agents: ${errorMessage(error)}`)
    }
  }
  return {
    isRegistered: () => existsSync(plistOf('service')),
    register,
    unregister() {
      for (const program of ['service', 'keeper'] as const) rmSync(plistOf(program), { force: true })
    },
    async start(program) {
      closeSync(openLog(log))
      try {
        if (existsSync(plistOf(program))) {
          const domain = await presentDomain()
          // The desktop may have come or gone since.
          if (!readFileSync(plistOf(program), 'utf8').includes(sessionEntry(domain))) await register()
          return await startAgent(LABELS[program], plistOf(program), domain)
        }
      } catch (error) {
        console.error(`launchd does not start the ${program}: ${errorMessage(error)}`)
      }
      rmSync(plistOf(program), { force: true })
      await detachedPrograms(installation).start(program)
    },
    async stop(program) {
      await inAnyDomain(domain => run(LAUNCHCTL, ['bootout', `${domain}/${LABELS[program]}`]))
    },
    // An agent of the desktop begins with them.
    variables: async () => ({}),
  }
}

interface Domain {
  name: string
  /** What agents call it. */
  session: 'Aqua' | 'Background'
}

/**
 * Programs in the domain of the desktop can read the user's keychain, and macOS can ask questions for them there. A Mac
 * that is only reached over SSH has none. At a login, launchd starts an agent in each domain that it names, and the first
 * one would keep the other from running: so it names one.
 */
const DESKTOP: Domain = { name: `gui/${process.getuid!()}`, session: 'Aqua' }
const BACKGROUND: Domain = { name: `user/${process.getuid!()}`, session: 'Background' }

async function presentDomain(): Promise<Domain> {
  return (await succeeds(run(LAUNCHCTL, ['print', DESKTOP.name]))) ? DESKTOP : BACKGROUND
}

async function startAgent(label: string, plist: string, { name }: Domain): Promise<void> {
  const kickstart = () => inAnyDomain(domain => run(LAUNCHCTL, ['kickstart', `${domain}/${label}`]))
  const started = performance.now()
  while (!(await succeeds(kickstart()))) {
    try {
      await run(LAUNCHCTL, ['bootstrap', name, plist])
    } catch (error) {
      if (performance.now() - started > LONGEST_REFUSAL_MS) throw error
      await sleep(500)
    }
  }
}

/** An agent stays in the domain in which it was loaded. */
async function inAnyDomain(work: (domain: string) => Promise<void>): Promise<void> {
  await Promise.any([DESKTOP, BACKGROUND].map(({ name }) => work(name)))
}

function succeeds(work: Promise<void>): Promise<boolean> {
  return work.then(
    () => true,
    () => false,
  )
}

function sessionEntry({ session }: Domain): string {
  return `<key>LimitLoadToSessionType</key><string>${session}</string>`
}

const STARTED_AGAIN =
  '<key>RunAtLoad</key><true/><key>KeepAlive</key><dict><key>SuccessfulExit</key><false/></dict>'

/**
 * Unless told otherwise, launchd takes no agent into the background, slows down what an agent starts, and drops what it
 * complains of.
 */
function agentText(label: string, words: string[], log: string, domain: Domain, conditions = ''): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
<key>Label</key><string>${label}</string>
<key>ProgramArguments</key><array>${words.map(word => `<string>${escapeMarkup(word)}</string>`).join('')}</array>
${sessionEntry(domain)}
<key>ProcessType</key><string>Interactive</string>
<key>StandardErrorPath</key><string>${escapeMarkup(log)}</string>
${conditions}
</dict></plist>
`
}
