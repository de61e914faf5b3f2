import { nextCronTime } from '../../domain/workflows/cron-times'
import type { WorkflowTimes } from '../../domain/workflows/definition'
import { dueRuns } from '../../domain/workflows/due-runs'
import type { Definitions } from './definitions'
import type { OnceRequests } from './once-requests'
import type { RunRecords } from './run-records'
import type { Runner } from './runner'
import type { WorkflowState, WorkflowStates } from './workflow-states'

/** A machine that sleeps stops its timers, and somebody may set its clock. */
const LONGEST_WAIT_MS = 20_000
/** More than a correction: somebody has set the clock back. */
const SET_BACK_MS = 60 * 60 * 1000
/** What cannot be started for now, as on a full disk, is tried again. */
const SHORTEST_WAIT_MS = 1000

/** Starts the approved revisions at their times, and one-time requests at theirs. */
export class Schedules {
  private timer: NodeJS.Timeout | undefined
  private checking: Promise<void> | undefined
  private isEnded = false
  /** Every look needs them all, and to work them out would hold up those who type. */
  private nextTimes = new WeakMap<Readonly<WorkflowState>, { time: Date | undefined }>()
  private timeZone = presentTimeZone()

  constructor(
    private readonly definitions: Definitions,
    private readonly states: WorkflowStates,
    private readonly records: RunRecords,
    private readonly runner: Runner,
    private readonly onceRequests: OnceRequests,
    private readonly approved: (name: string) => WorkflowTimes | undefined,
  ) {}

  /** Undefined when the workflow runs only by hand. */
  next(name: string): Date | undefined {
    const state = this.states.get(name)
    const schedule = state.enabled ? this.approved(name)?.schedule : undefined
    if (!schedule) return undefined
    const next = this.nextTimes.get(state) ?? { time: nextCronTime(schedule, new Date(state.countedUntil)) }
    this.nextTimes.set(state, next)
    return next.time
  }

  /** Also after every change of what is to run when. */
  check(): void {
    clearTimeout(this.timer)
    if (this.checking || this.isEnded) return
    this.checking = this.runDue()
      .catch(error => console.error('The schedules of workflows cannot be kept:', error))
      .finally(() => {
        this.checking = undefined
        if (!this.isEnded) this.timer = setTimeout(() => this.check(), this.waitMs())
      })
  }

  /** What has become due by then is written down before it settles. */
  async end(): Promise<void> {
    this.isEnded = true
    clearTimeout(this.timer)
    await this.checking
  }

  private waitMs(): number {
    const times = [...this.states.names().map(name => this.next(name)), this.onceRequests.next()]
    const nearest = Math.min(...times.map(time => time?.getTime() ?? Number.POSITIVE_INFINITY))
    return Math.max(SHORTEST_WAIT_MS, Math.min(nearest - Date.now(), LONGEST_WAIT_MS))
  }

  private async runDue(): Promise<void> {
    // A change may ask for this before they are there.
    await this.records.loaded
    // The machine may have travelled. This lets Node.js look for its time zone again.
    if (process.env.TZ === undefined) delete process.env.TZ
    if (this.timeZone !== presentTimeZone()) this.nextTimes = new WeakMap()
    this.timeZone = presentTimeZone()
    const now = new Date()
    for (const name of this.states.names()) {
      // Else nothing would run until the clock is as late again.
      if (Date.parse(this.states.get(name).countedUntil) - now.getTime() > SET_BACK_MS)
        await this.states.change(name, { countedUntil: now.toISOString() })
      const next = this.next(name)
      if (!next || next > now) continue
      await this.runTimes(name, now).catch(error =>
        console.error(`Cannot start the workflow ${name}:`, error),
      )
    }
    await this.onceRequests.runDue(now)
  }

  private async runTimes(name: string, now: Date): Promise<void> {
    const { approvedSource, countedUntil } = this.states.get(name)
    const { schedule, catchup } = this.approved(name)!
    // Of these the record was made, and perhaps the service was killed before it had counted them.
    const recorded = this.records
      .newestFirst()
      .flatMap(run => (run.workflow === name && run.scheduledFor ? [run.scheduledFor] : []))
      .filter(time => time <= now.toISOString())
    const until = new Date([countedUntil, ...recorded].toSorted().at(-1)!)
    const { runs, counted } = dueRuns(schedule!, catchup, until, now)
    if (runs.length > 0 && this.definitions.find(name)) {
      const isBusy = this.runner.isBusy(name)
      for (const { at, trigger } of runs) {
        const order = {
          workflow: name,
          source: approvedSource!,
          trigger,
          origin: 'ui' as const,
          scheduledFor: at.toISOString(),
        }
        if (isBusy && trigger === 'schedule') await this.runner.skip(order, 'The last run had not ended yet.')
        else await this.runner.start(order)
      }
    }
    // It may have been deleted meanwhile, or have got another schedule.
    if (this.states.get(name).approvedSource === approvedSource)
      await this.states.change(name, { countedUntil: counted.toISOString() })
  }
}

function presentTimeZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone
}
