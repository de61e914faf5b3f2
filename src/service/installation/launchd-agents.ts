import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { homedir, userInfo } from 'node:os'
import { join } from 'node:path'
import { escapeMarkup } from '../../domain/escape-markup'
import type { Installation, Program } from './installation'
import { run } from './run-command'
import type { ServiceManager } from './service-manager'

const LABELS: Record<Program, string> = {
  service: 'quilfen.service',
  keeper: 'quilfen.session-keeper',
}

/** Two agents: were there one, every restart of the service would end all terminals. */
export function launchdAgents({ commands }: Installation): ServiceManager {
  const domain = `user/${userInfo().uid}`
  const plistOf = (program: Program) => join(homedir(), 'Library/LaunchAgents', `${LABELS[program]}.plist`)
  const texts: Record<Program, string> = {
    service: agentText(LABELS.service, commands.service, STARTED_AGAIN),
    keeper: agentText(LABELS.keeper, commands.keeper),
  }
  return {
    isRegistered: () => existsSync(plistOf('service')),
    async register() {
      mkdirSync(join(homedir(), 'Library/LaunchAgents'), { recursive: true })
      for (const program of ['service', 'keeper'] as const) writeFileSync(plistOf(program), texts[program])
    },
    unregister() {
      for (const program of ['service', 'keeper'] as const) rmSync(plistOf(program), { force: true })
    },
    async start(program) {
      // Refused when the agent is known already, which is just as good.
      await run('/bin/launchctl', ['bootstrap', domain, plistOf(program)]).catch(() => {})
      await run('/bin/launchctl', ['kickstart', `${domain}/${LABELS[program]}`])
    },
    stop: program => run('/bin/launchctl', ['bootout', `${domain}/${LABELS[program]}`]),
  }
}

const STARTED_AGAIN =
  '<key>RunAtLoad</key><true/><key>KeepAlive</key><dict><key>SuccessfulExit</key><false/></dict>'

function agentText(label: string, words: string[], conditions = ''): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
<key>Label</key><string>${label}</string>
<key>ProgramArguments</key><array>${words.map(word => `<string>${escapeMarkup(word)}</string>`).join('')}</array>
${conditions}
</dict></plist>
`
}
