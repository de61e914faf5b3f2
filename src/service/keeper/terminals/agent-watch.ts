import { randomUUID } from 'node:crypto'
import { isAgentKind } from '../../../domain/agents/agent-catalog'
import type { ProgramStatus } from '../../../domain/agents/program-status'
import { appKindOf } from '../../../domain/terminals/app-kind'
import type { Emulator } from '../emulator/emulator'
import type { StatusReport } from '../emulator/status-reports'
import {
  exists,
  type ForegroundProcess,
  findDescendants,
  findFolderOfProcess,
  isProcessRunning,
} from '../programs/foreground-process'

const GLANCE_AFTER_MS = 100
const LAST_ROWS = 32
const MOST_REPORTS = 32
const MOST_WORDS = 32
const LONGEST_WORD = 256

type Run = Pick<ProgramStatus, 'runId' | 'kind' | 'processId' | 'words' | 'folder' | 'isSuspended'> & {
  /** The process that the shell started: the agent, or what wraps it. */
  leaderId: number
}

export interface AgentWatchListener {
  /** Undefined when the agent has ended. */
  changed(status: ProgramStatus | undefined): void
  /** Asks for a call of `see` as soon as may be. */
  unsure(): void
}

/**
 * Collects what the agent in a terminal tells; what that means is left to the service, which is updated while
 * terminals run on. Only a process makes an agent: whatever else is reported, as by a file that is printed, is dropped.
 */
export class AgentWatch {
  status: ProgramStatus | undefined
  private run: Run | undefined
  /** Of any program that the shell has started, until its next prompt. */
  private lastProgramId: number | undefined
  private readonly reports = new Map<string, StatusReport>()
  private reportCount = 0
  private title = ''
  private spokeAt = 0
  private timer: NodeJS.Timeout | undefined
  private isClosed = false

  constructor(
    private readonly shellId: number,
    private readonly emulator: Emulator,
    private readonly listener: AgentWatchListener,
  ) {}

  report(report: StatusReport): void {
    const { id, state } = report
    if (this.run && !isFrom(report, this.run.kind)) return
    if (state === 'clear') {
      for (const known of this.reports.keys()) {
        if (id === '' || known === id || known.startsWith(`${id}/`)) this.reports.delete(known)
      }
    } else {
      if (this.reports.get(id)?.state === state) return
      if (this.reports.has(id) || this.reports.size < MOST_REPORTS) this.reports.set(id, report)
      this.reportCount += 1
    }
    this.noteSpeech()
    if (!this.run || this.run.isSuspended) this.listener.unsure()
  }

  setTitle(title: string): void {
    this.title = title
    if (this.reportCount === 0) this.noteSpeech()
  }

  /** To be called when output has been parsed. */
  noteOutput(): void {
    if (!this.run || this.isClosed) return
    this.timer ??= setTimeout(() => this.glance(), GLANCE_AFTER_MS)
  }

  /**
   * A program that was killed, or whose connection broke, has kept the mouse, and every press would now be typed into the
   * shell. One that is only suspended may want it back.
   */
  notePrompt(): void {
    if (this.lastProgramId === undefined || exists(this.lastProgramId)) return
    this.lastProgramId = undefined
    this.emulator.stopReports()
  }

  /** `lookedAt` is when the system was asked for the foreground. */
  async see(foreground: ForegroundProcess | undefined, lookedAt: number): Promise<void> {
    if (foreground && foreground.processId !== this.shellId) this.lastProgramId = foreground.processId
    const former = this.run
    const found = former?.leaderId === foreground?.processId ? undefined : await this.findAgent(foreground)
    if (former && (found || !(await isProcessRunning(former.processId)))) this.forget()
    else if (!former && !found && this.spokeAt < lookedAt) this.forget()
    if (found) this.begin(found)
    if (this.run)
      this.run.isSuspended = foreground?.processId === this.shellId && this.run.leaderId !== this.shellId
    this.tell()
  }

  close(): void {
    this.isClosed = true
    this.status = undefined
    clearTimeout(this.timer)
  }

  private async findAgent(foreground: ForegroundProcess | undefined): Promise<Run | undefined> {
    if (!foreground) return undefined
    const isAgent = ({ words }: ForegroundProcess) => isAgentKind(appKindOf(words))
    // A wrapper such as npx is looked into only when something in it speaks to the terminal.
    const mayWrap = foreground.processId !== this.shellId && (this.reports.size > 0 || this.title !== '')
    const inside = mayWrap && !isAgent(foreground) ? await findDescendants(foreground.processId) : []
    const agent = [foreground, ...inside].find(isAgent)
    if (!agent) return undefined
    return {
      runId: randomUUID(),
      kind: appKindOf(agent.words),
      processId: agent.processId,
      leaderId: foreground.processId,
      words: agent.words.slice(0, MOST_WORDS).map(word => word.slice(0, LONGEST_WORD)),
      folder: (await findFolderOfProcess(agent.processId)) ?? '',
      isSuspended: false,
    }
  }

  private begin(run: Run): void {
    this.run = run
    for (const [id, report] of this.reports) if (!isFrom(report, run.kind)) this.reports.delete(id)
    this.reportCount = this.reports.size
  }

  private forget(): void {
    this.run = undefined
    this.reports.clear()
    this.reportCount = 0
    this.title = ''
  }

  /** Told at once, since work may begin and end within one piece of output. */
  private noteSpeech(): void {
    this.spokeAt = performance.now()
    this.tell(this.status?.lastRows)
  }

  private glance(): void {
    this.timer = undefined
    if (this.run && !exists(this.run.processId)) this.listener.unsure()
    else if (this.reportCount === 0) this.tell()
  }

  /** The screen is read anew unless its `lastRows` are given. */
  private tell(lastRows?: string[]): void {
    const status = this.run && this.statusOf(this.run, lastRows)
    if (this.isClosed || JSON.stringify(status) === JSON.stringify(this.status)) return
    this.status = status
    this.listener.changed(status)
  }

  private statusOf({ leaderId: _, ...run }: Run, knownRows: string[] | undefined): ProgramStatus {
    const { reportCount, emulator } = this
    const reports = [...this.reports.values()].map(({ state }) => state)
    if (reportCount > 0) return { ...run, reports, reportCount, title: '', lastRows: [] }
    const lastRows = (emulator.isPicturePending ? this.status?.lastRows : knownRows) ?? lastRowsOf(emulator)
    return { ...run, reports, reportCount, title: this.title, lastRows }
  }
}

function lastRowsOf(emulator: Emulator): string[] {
  const rows = emulator.lastLines(emulator.rows).map(row => row.trim())
  return rows.filter((row, at) => row !== '' || rows[at - 1] !== '').slice(-LAST_ROWS)
}

function isFrom({ app }: StatusReport, kind: string): boolean {
  return app === '' || app === kind || app.startsWith(`${kind}-`)
}
