import { LAUNCH_AGENTS, type LaunchAgent } from './launch-agents'

const INSTALLED_AGENT_REVALIDATE_MS = 30_000

/** Holds only the agents of which it is known. */
export type InstalledStatus = Partial<Record<LaunchAgent, boolean>>

type Commands = Readonly<Record<LaunchAgent, string>>

/**
 * Which commands start an agent on which machine, called the scope. A known answer is given at once, and an old one is
 * checked again behind it.
 */
export class InstalledAgentStore {
  private readonly answers = new Map<string, { installed: boolean; checkedAt: number }>()
  private readonly running = new Set<string>()
  private readonly listeners = new Set<() => void>()
  private version = 0

  constructor(
    private readonly check: (agent: LaunchAgent, command: string) => Promise<boolean>,
    private readonly now: () => number,
  ) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** Changes whenever an answer does. */
  readonly getVersion = (): number => this.version

  status(scope: string | null, commands: Commands): InstalledStatus {
    const status: InstalledStatus = {}
    for (const agent of LAUNCH_AGENTS) {
      const answer = scope === null ? undefined : this.answers.get(answerKey(scope, agent, commands[agent]))
      if (commands[agent].trim() === '') status[agent] = false
      else if (answer) status[agent] = answer.installed
    }
    return status
  }

  /** Starts the checks that are due. */
  revalidate(scope: string, commands: Commands, maxAgeMs = INSTALLED_AGENT_REVALIDATE_MS): void {
    for (const agent of LAUNCH_AGENTS) {
      const command = commands[agent].trim()
      const key = answerKey(scope, agent, command)
      const answer = this.answers.get(key)
      if (command === '' || this.running.has(key)) continue
      if (answer && this.now() - answer.checkedAt < maxAgeMs) continue
      this.running.add(key)
      void this.check(agent, command)
        .catch(() => false)
        .then(installed => {
          this.running.delete(key)
          this.record(scope, agent, command, installed)
        })
    }
  }

  /** Takes an answer, wherever it comes from. */
  record(scope: string, agent: LaunchAgent, command: string, installed: boolean): void {
    const key = answerKey(scope, agent, command)
    const former = this.answers.get(key)
    this.answers.set(key, { installed, checkedAt: this.now() })
    if (former?.installed === installed) return
    this.version++
    for (const listener of this.listeners) listener()
  }
}

/** Null until the machine has answered for every agent. */
export function installedAgentList(status: InstalledStatus): LaunchAgent[] | null {
  return LAUNCH_AGENTS.every(agent => agent in status) ? LAUNCH_AGENTS.filter(agent => status[agent]) : null
}

function answerKey(scope: string, agent: LaunchAgent, command: string): string {
  return JSON.stringify([scope, agent, command.trim()])
}
