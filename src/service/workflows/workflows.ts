/*
 * Keeps the definitions of workflows, what the person has approved of them and their runs in step,
 * and answers what clients ask about them. A definition file holds the current text, while the
 * states hold the approved one; wherever the two differ, the workflow is pending. Schedules go by
 * the approved text, and a start by hand takes the file as it is. Changes pass through one queue,
 * so that a check and the write that depends on it stay together. Opening goes on in the
 * background after the constructor, and what needs the runs waits for `records.loaded`.
 */
import { InTurn } from '../../domain/in-turn'
import type { WorkflowTimes } from '../../domain/workflows/definition'
import type {
  WorkflowDetail,
  WorkflowList,
  WorkflowOrigin,
  WorkflowRun,
  WorkflowSaveResult,
  WorkflowSummary,
} from '../../domain/workflows/workflow-records'
import { PathWatch } from '../files/watches/path-watch'
import { invalidArgument } from '../requests/failure'
import type { DefinitionFile, Definitions } from './definitions'
import { inShortTurns } from './in-short-turns'
import type { OnceRequests } from './once-requests'
import { asLastRun, type RunRecords } from './run-records'
import type { Runner } from './runner'
import { Schedules } from './schedules'
import type { RunSummary, StoredRun } from './stored-run'
import type { WorkflowState, WorkflowStates } from './workflow-states'

/**
 * Also the furthest that `prune` lets the clock advance between two rounds.
 */
const PRUNE_EVERY_MS = 60 * 60 * 1000

type Change = { create: true } | { baseRevision: string }

/**
 * The workflows of this machine. Schedules run what the person has written or approved; what agents write, or anybody
 * into the files, waits for that.
 */
export class Workflows {
  private readonly schedules: Schedules
  /**
   * `save`, `approve`, `setEnabled`, `delete` and `start` do their work in here. `approve` and
   * `setEnabled` call `get` only after their turn, for the answer.
   */
  private readonly turns = new InTurn()
  /**
   * By name. An entry counts only while its `source` equals the approved text, so nobody has to
   * clear it after an approval or a deletion.
   */
  private readonly approvedTexts = new Map<string, { source: string; times: WorkflowTimes | undefined }>()
  private readonly watch: PathWatch
  private readonly pruning: NodeJS.Timeout
  private lastTimeMs = Date.now()

  constructor(
    private readonly definitions: Definitions,
    private readonly states: WorkflowStates,
    private readonly records: RunRecords,
    private readonly runner: Runner,
    private readonly onceRequests: OnceRequests,
    private readonly changed: () => void,
  ) {
    // The schedules ask through this function each time, and so they see a new approval without
    // being told its text.
    this.schedules = new Schedules(definitions, states, records, runner, onceRequests, name =>
      this.approved(name),
    )
    this.watch = new PathWatch(definitions.folder, 'folder', changed)
    this.pruning = setInterval(() => void this.prune(), PRUNE_EVERY_MS)
    // The order matters: the runner resumes with the records loaded, and the next times are worked
    // out before the first check. An error in one step skips those after it and is only logged,
    // since nobody awaits this chain.
    records.loaded
      .then(() => runner.resume())
      // The schedules look at all of them at once.
      .then(() => inShortTurns(states.names(), name => this.schedules.next(name)))
      .then(() => this.schedules.check())
      // The first window that asks would otherwise wait for hundreds of definitions.
      .then(() => definitions.all())
      .catch(error => console.error('The workflows cannot go on:', error))
  }

  async close(): Promise<void> {
    clearInterval(this.pruning)
    this.watch.end()
    // The schedules end before the runner closes, so that no time that comes up meanwhile starts a
    // run in a closing runner.
    await this.schedules.end()
    await this.runner.close()
  }

  async list(): Promise<WorkflowList> {
    const [files] = await Promise.all([this.definitions.all(), this.records.loaded])
    // Grouped in one pass, instead of searching all runs for each workflow. Each group stays
    // newest first, which `summary` needs for the last run.
    const runs = new Map<string, RunSummary[]>()
    for (const run of this.records.newestFirst()) {
      const ofWorkflow = runs.get(run.workflow)
      if (ofWorkflow) ofWorkflow.push(run)
      else runs.set(run.workflow, [run])
    }
    const workflows: WorkflowSummary[] = []
    await inShortTurns(files, file => workflows.push(this.summary(file, runs.get(file.name))))
    return {
      workflows,
      attention: workflows.filter(({ attention }) => attention).length,
      definitionsDirectory: this.definitions.folder,
    }
  }

  async get(name: string, warnings: string[] = []): Promise<WorkflowDetail> {
    await this.records.loaded
    const file = this.definitions.get(name)
    const { definition, data, revision, source, path } = file
    const { approvedSource, testedRevision } = this.states.get(name)
    const runs = this.records.newestFirst().filter(({ workflow }) => workflow === name)
    return {
      ...this.summary(file, runs),
      description: definition?.description ?? '',
      nextRunAt: this.schedules.next(name)?.toISOString() ?? null,
      revision,
      manualSuccess: revision === testedRevision,
      definition: data,
      source,
      approvedSource,
      path,
      warnings,
    }
  }

  /**
   * Refuses a stale revision with an error, but returns mistakes in the text as `issues` and
   * writes nothing then. Only a save by the person can also approve the text; one by an agent
   * leaves it pending.
   */
  async save(
    name: string,
    source: string,
    change: Change,
    origin: WorkflowOrigin,
  ): Promise<WorkflowSaveResult> {
    return this.turns.run(async () => {
      if ('baseRevision' in change) this.definitions.requireRevision(name, change.baseRevision)
      const { issues } = this.definitions.read(source)
      if (issues.length > 0) return { saved: false, issues }
      // Has to be found out before the file is written, because afterwards the new text would
      // differ from the approved one in any case. If A is approved and the file holds B, saving C
      // gives false here, and C stays pending.
      const isApproved = 'create' in change || this.summary(this.definitions.get(name)).approval === null
      if ('create' in change) {
        await this.definitions.create(name, source)
        // The file of an earlier workflow of that name may have been deleted by hand.
        await this.states.remove(name)
      } else {
        await this.definitions.replace(name, change.baseRevision, source)
      }
      // On top of what the person has not approved, their own change would approve that, too.
      if (origin === 'ui' && isApproved) await this.approveText(name, source, {})
      this.changed()
      if (origin === 'ui') return { saved: true, issues }
      return { saved: true, issues, message: 'Schedules run this revision once the user has approved it.' }
    })
  }

  async approve(name: string, revision: string, origin: WorkflowOrigin): Promise<WorkflowDetail> {
    if (origin !== 'ui') throw invalidArgument('Only the user can approve a workflow, in its window.')
    await this.turns.run(async () => {
      // The revision ties the approval to the text that the person has seen; if the file has
      // changed since, this throws.
      const file = this.definitions.requireRevision(name, revision)
      if (!file.definition) throw invalidArgument('The definition has errors. Correct them first.')
      const { enabled, enableRequested } = this.states.get(name)
      // Approving also grants a schedule that an agent has asked for. `approveText` still leaves
      // it off if the text has none.
      await this.approveText(name, file.source, { enabled: enabled || enableRequested })
      this.changed()
    })
    return this.get(name)
  }

  /** An agent can only ask for a schedule. */
  async setEnabled(name: string, enabled: boolean, origin: WorkflowOrigin): Promise<WorkflowDetail> {
    const warnings = await this.turns.run(async () => {
      const { revision, source } = this.definitions.get(name)
      // Switching off needs no approval, so agents may do it too. It also withdraws a request that
      // is still open.
      if (!enabled) {
        await this.states.change(name, { enabled, enableRequested: false })
        await this.runner.cancelAllWaiting(name, 'The schedule was switched off.')
        return []
      }
      if (origin === 'mcp') {
        // With the schedule already on there is nothing to ask for, and the request stays false.
        await this.states.change(name, { enableRequested: !this.states.get(name).enabled })
        return ['The schedule is on once the user has approved it.']
      }
      // Looks at the approved text: a schedule that stands only in a pending edit is not enough.
      if (!this.approved(name)?.schedule) throw invalidArgument('The approved revision has no schedule.')
      const state = this.states.get(name)
      // Times that passed while the schedule was off do not count as missed. An hourly one
      // switched on at 10:30 begins with 11:00. If it was on already, the old value stays, or
      // times not yet dealt with would be lost.
      const countedUntil = state.enabled ? state.countedUntil : new Date().toISOString()
      await this.states.change(name, { enabled, enableRequested: false, countedUntil })
      if (source !== state.approvedSource)
        return ['The schedule runs the last revision that you have approved.']
      return revision === state.testedRevision ? [] : ['This revision has not completed a manual run yet.']
    })
    this.changed()
    this.schedules.check()
    return this.get(name, warnings)
  }

  async delete(name: string): Promise<void> {
    await this.turns.run(async () => {
      // If the file cannot be removed, this throws before the approval is forgotten.
      await this.definitions.remove(name)
      await this.states.remove(name)
      await this.runner.cancelAllWaiting(name, 'The workflow was deleted.')
    })
    this.changed()
  }

  /** By hand, and so the revision that is there now. */
  async start(
    name: string,
    params: Record<string, unknown>,
    only: string[],
    fromRun: string | undefined,
    origin: WorkflowOrigin,
  ): Promise<WorkflowRun> {
    // The check for a running run and the start share one turn, so two quick starts cannot both
    // find the workflow idle.
    return this.turns.run(async () => {
      await this.records.loaded
      const { definition, source } = this.definitions.get(name)
      if (!definition) throw invalidArgument('The definition has errors. Correct them first.')
      // `hasOwn` keeps inherited names such as `toString` from passing as declared parameters.
      const unknown = Object.keys(params).find(param => !Object.hasOwn(definition.params, param))
      if (unknown !== undefined) throw invalidArgument(`The workflow has no parameter "${unknown}".`)
      if (this.runner.isBusy(name)) throw invalidArgument('A run of this workflow is already in progress.')
      return this.runner.start({
        workflow: name,
        source,
        trigger: 'manual',
        origin,
        params,
        only,
        ...(fromRun === undefined ? {} : { fromRun }),
      })
    })
  }

  /** After the creation of a one-time request. */
  checkTimes(): void {
    this.schedules.check()
  }

  /** For the runner. */
  async succeeded({ workflow, trigger, only, revision }: StoredRun): Promise<void> {
    // Only a complete run by hand shows that a revision works, not one of chosen nodes. If the
    // workflow has been deleted meanwhile, `change` would create a state for it again.
    if (trigger !== 'manual' || only.length > 0 || !this.definitions.find(workflow)) return
    await this.states.change(workflow, { testedRevision: revision })
    this.changed()
  }

  private summary(file: DefinitionFile, runs: readonly RunSummary[] = []): WorkflowSummary {
    const { name, source, issues } = file
    const { approvedSource, enabled, enableRequested } = this.states.get(name)
    // A workflow without any approval has null here, which equals no text, so it is pending too.
    const isPending = source !== approvedSource
    const runningId = this.runner.runningId(name)
    const failedRuns = runs.filter(({ needsAttention }) => needsAttention).length
    return {
      name,
      valid: issues.length === 0,
      enabled,
      approvedSchedule: this.approved(name)?.schedule ?? null,
      running: runningId === undefined ? null : { id: runningId },
      lastRun: runs[0] ? asLastRun(runs[0]) : null,
      attention: issues.length > 0 || isPending || enableRequested || failedRuns > 0,
      failedRuns,
      approval: isPending ? 'pending' : null,
      enableRequested,
    }
  }

  /**
   * Makes `source` the approved text and adapts the schedule to it. Callers hold the turn, and
   * they have decided beforehand that the approval is the person's.
   */
  private async approveText(name: string, source: string, change: Partial<WorkflowState>): Promise<void> {
    // Must be read before the state changes, since `approved` goes by the stored text.
    const former = this.approved(name)?.schedule
    const state = { ...this.states.get(name), ...change }
    const schedule = this.definitions.read(source).definition?.schedule
    // With the same schedule, still on, the count goes on, so a change to the nodes alone drops no
    // missed time. Otherwise it starts anew.
    const isAsBefore = schedule === former && this.states.get(name).enabled
    // A text without a schedule switches it off. An open request survives a plain save, which
    // passes no `enabled`, but not `approve`, which settles it.
    await this.states.change(name, {
      approvedSource: source,
      enabled: state.enabled && Boolean(schedule),
      enableRequested: state.enableRequested && change.enabled === undefined,
      // What a new schedule would have asked for earlier has not been missed.
      countedUntil: isAsBefore ? state.countedUntil : new Date().toISOString(),
    })
    this.schedules.check()
  }

  /**
   * When the approved revision runs, also if it is no longer valid: an update may refuse what former versions have run, and
   * the user hears of that from the run that fails.
   */
  private approved(name: string): WorkflowTimes | undefined {
    const { approvedSource } = this.states.get(name)
    if (approvedSource === null) return undefined
    const known = this.approvedTexts.get(name)
    if (known?.source === approvedSource) return known.times
    const file = this.definitions.find(name)
    // If the file still holds the approved text, its times have been read already, and parsing it
    // again is spared.
    const { times } = file?.source === approvedSource ? file : this.definitions.read(approvedSource)
    this.approvedTexts.set(name, { source: approvedSource, times })
    return times
  }

  /** Believes a clock that is far ahead only after an hour, since somebody may set it back. */
  private async prune(): Promise<void> {
    // If the last round was at 10:00 and the clock now says ten years later, this gives 11:00, and
    // hardly anything is outdated. The next round starts from the later clock, if it still stands,
    // and believes it. A clock that was set back counts at once, being the smaller.
    const now = new Date(Math.min(Date.now(), this.lastTimeMs + PRUNE_EVERY_MS))
    this.lastTimeMs = Date.now()
    for (const { id, finishedAt, retentionMs } of this.records.newestFirst())
      if (finishedAt && Date.parse(finishedAt) + retentionMs < now.getTime()) await this.records.remove(id)
    // Takes the same limited time, so that one-time requests are not dropped early by a wrong
    // clock either.
    await this.onceRequests.prune(now)
  }
}
