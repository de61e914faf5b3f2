import { randomUUID } from 'node:crypto'
import { copyFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { errorMessage } from '../../domain/error-message'
import { DEFAULT_RETENTION, type WorkflowDefinition } from '../../domain/workflows/definition'
import { readDuration } from '../../domain/workflows/duration'
import { nodesOfPartialRun } from '../../domain/workflows/partial-run'
import type {
  WorkflowGraphNode,
  WorkflowOrigin,
  WorkflowRunNode,
  WorkflowTrigger,
} from '../../domain/workflows/workflow-records'
import type { Notifications } from '../notifications/notifications'
import { invalidArgument } from '../requests/failure'
import { type Definitions, definitionRevision } from './definitions'
import { type RunRecords, runSource } from './run-records'
import { removeRunFolder, runWorkflow } from './run-workflow'
import type { StepTools } from './steps/run-step'
import type { StoredRun } from './stored-run'

const LONGEST_GOODBYE_MS = 2000
/** So exactly it is known later when a run has ended with its service, or with the machine. */
const SIGN_EVERY_MS = 10_000

export interface RunOrder {
  /** Empty for a one-time request, which has a title. */
  workflow: string
  title?: string
  source: string
  trigger: WorkflowTrigger
  origin: WorkflowOrigin
  scheduledFor?: string
  params?: Record<string, unknown>
  only?: string[]
  fromRun?: string
  /** For a run that must not come twice. */
  id?: string
}

interface ActiveRun {
  run: StoredRun
  cancel: AbortController
  isDone: Promise<void>
}

/** Runs one run of each workflow at a time. Others wait as "queued". */
export class Runner {
  private readonly active = new Map<string, ActiveRun>()
  private isClosed = false

  constructor(
    private readonly records: RunRecords,
    private readonly definitions: Pick<Definitions, 'read'>,
    private readonly tools: StepTools,
    private readonly notifications: Notifications,
    private readonly succeeded: (run: StoredRun) => void,
  ) {}

  /** What a service before this one has left: its running steps have ended with it, and those that waited still wait. */
  async resume(): Promise<void> {
    // Chosen at once: meanwhile, those that waited may begin.
    for (const run of this.records.unfinished().filter(({ status }) => status === 'running')) {
      const endedAt = await this.records.lastSignOf(run)
      for (const node of run.nodes) {
        // A service that was asked to end has cancelled its steps itself.
        if (!['success', 'failed', 'upstream_failed', 'skipped'].includes(node.status))
          node.status = 'interrupted'
        if (node.startedAt) node.finishedAt ??= endedAt
      }
      await removeRunFolder(run.id)
      run.finishedAt = endedAt
      await this.finish(run, 'interrupted', 'The Quillfen service ended during the run.')
    }
    this.startWaiting()
  }

  isBusy(workflow: string): boolean {
    return this.records.unfinished().some(run => run.workflow === workflow)
  }

  /** The run in progress. */
  runningId(workflow: string): string | undefined {
    return [...this.active.values()].find(({ run }) => run.workflow === workflow)?.run.id
  }

  /** Answers as soon as the run has its record. */
  async start(order: RunOrder): Promise<StoredRun> {
    const { definition, graph, issues } = this.definitions.read(order.source)
    const run = newRun(order, graph, definition)
    const [issue] = issues
    if (!definition) {
      await this.records.create(run, order.source)
      await this.finish(run, 'failed', `${issue!.path ? `${issue!.path}: ` : ''}${issue!.message}`)
      return run
    }
    if (order.only?.length) await this.reuseOutputs(run, definition, order)
    else await this.records.create(run, order.source)
    this.startWaiting()
    return run
  }

  /** Notes a time at which the workflow could not run. */
  async skip(order: RunOrder, reason: string): Promise<void> {
    const { definition, graph } = this.definitions.read(order.source)
    const run = newRun(order, graph, definition)
    for (const node of run.nodes) node.status = 'skipped'
    await this.records.create(run, order.source)
    await this.finish(run, 'skipped', reason)
  }

  async cancel(runId: string): Promise<void> {
    const active = this.active.get(runId)
    if (active) {
      active.cancel.abort()
      await active.isDone
      return
    }
    const run = await this.records.get(runId)
    if (!run.finishedAt) await this.cancelWaiting(run, 'The run was cancelled before it began.')
  }

  /** For a schedule that has been switched off, or a workflow that is gone. */
  async cancelAllWaiting(workflow: string, reason: string): Promise<void> {
    for (const run of this.records.unfinished())
      if (run.workflow === workflow && run.status === 'queued') await this.cancelWaiting(run, reason)
  }

  /** Ends all processes. Their runs are for the next service to note as interrupted. */
  async close(): Promise<void> {
    this.isClosed = true
    for (const { cancel } of this.active.values()) cancel.abort()
    const areDone = Promise.all([...this.active.values()].map(({ isDone }) => isDone))
    // Whatever is left then ends with this process.
    await Promise.race([areDone, sleep(LONGEST_GOODBYE_MS, undefined, { ref: false })])
  }

  private async cancelWaiting(run: StoredRun, reason: string): Promise<void> {
    for (const node of run.nodes) if (node.status === 'queued') node.status = 'cancelled'
    await this.finish(run, 'cancelled', reason)
  }

  private startWaiting(): void {
    if (this.isClosed) return
    const waiting = this.records
      .unfinished()
      .filter(({ status }) => status === 'queued')
      .sort((a, b) => orderOf(a).localeCompare(orderOf(b)))
    for (const run of waiting) {
      if (run.workflow && this.runningId(run.workflow)) continue
      if (!this.active.has(run.id)) this.begin(run)
    }
  }

  private begin(run: StoredRun): void {
    const cancel = new AbortController()
    run.status = 'running'
    const isDone = this.perform(run, cancel.signal).finally(() => {
      this.active.delete(run.id)
      this.startWaiting()
    })
    this.active.set(run.id, { run, cancel, isDone })
  }

  private async perform(run: StoredRun, cancelled: AbortSignal): Promise<void> {
    let failure: string | undefined
    const signs = setInterval(() => void this.records.giveSignOf(run), SIGN_EVERY_MS)
    try {
      await this.records.save(run)
      const { definition } = this.definitions.read(await this.records.definition(run.id))
      if (!definition) throw invalidArgument('The definition is no longer valid.')
      await runWorkflow(run, definition, this.records, this.tools, cancelled)
    } catch (error) {
      failure = errorMessage(error)
      for (const node of run.nodes) if (node.status === 'queued') node.status = 'interrupted'
    } finally {
      clearInterval(signs)
    }
    // The record still says "running", by which the next service knows what has happened.
    if (this.isClosed) return this.records.save(run)
    if (cancelled.aborted) return this.finish(run, 'cancelled')
    const failed = run.nodes.find(({ status }) => status === 'failed')
    if (failed) failure ??= `${failed.id}: ${failed.error}`
    await this.finish(run, failure === undefined ? 'success' : 'failed', failure)
    if (failure === undefined) this.succeeded(run)
  }

  private async finish(run: StoredRun, status: StoredRun['status'], error?: string): Promise<void> {
    run.status = status
    run.finishedAt ??= new Date().toISOString()
    if (error) run.error = error
    // Whoever has started a run by hand looks for its end.
    if (status === 'failed' || (status === 'interrupted' && run.trigger !== 'manual')) {
      run.needsAttention = true
      this.notifications.post({
        source: runSource(run),
        title: `${run.title ?? run.workflow} ${status === 'failed' ? 'failed' : 'was interrupted'}`,
        body: error ?? '',
        target: { kind: 'workflowRun', runId: run.id },
        actions: [{ kind: 'openWorkflowRun', runId: run.id, primary: true }],
      })
    }
    await this.records.save(run)
  }

  /** Gives the run its record, with the outputs of another run for all that need not run again. */
  private async reuseOutputs(
    run: StoredRun,
    { nodes }: WorkflowDefinition,
    { only = [], fromRun, source }: RunOrder,
  ): Promise<void> {
    const unknown = only.find(id => !nodes.some(node => node.id === id))
    if (unknown !== undefined) throw invalidArgument(`The workflow has no step "${unknown}" any more.`)
    const former = fromRun === undefined ? undefined : await this.records.get(fromRun)
    if (former && former.workflow !== run.workflow)
      throw invalidArgument('That run belongs to another workflow.')
    const hasOutput = (id: string) => former?.nodes.some(node => node.id === id && node.status === 'success')
    const chosen = nodesOfPartialRun(nodes, only, id => hasOutput(id) === true)
    const reused = run.nodes.filter(({ id }) => !chosen.has(id))
    for (const node of reused) {
      node.status = hasOutput(node.id) ? 'success' : 'skipped'
      if (node.status === 'success') node.reusedFrom = former!.id
    }
    await this.records.create(run, source, async () => {
      for (const { id, status } of reused) {
        if (status !== 'success') continue
        for (const part of ['input.json', 'output.json'] as const)
          await copyFile(this.records.pathOf(former!, id, part), this.records.pathOf(run, id, part))
      }
    })
  }
}

function newRun(
  { workflow, title, source, trigger, origin, scheduledFor, params = {}, only = [], id }: RunOrder,
  graph: WorkflowGraphNode[],
  definition: WorkflowDefinition | undefined,
): StoredRun {
  return {
    id: id ?? randomUUID(),
    workflow,
    ...(title === undefined ? {} : { title }),
    status: 'queued',
    trigger,
    origin,
    createdAt: new Date().toISOString(),
    finishedAt: null,
    revision: definitionRevision(source),
    only,
    params,
    graph,
    nodes: graph.map(
      ({ id }): WorkflowRunNode => ({
        id,
        status: 'queued',
        attempts: 0,
        exitCode: null,
        startedAt: null,
        finishedAt: null,
      }),
    ),
    needsAttention: false,
    retentionMs: definition?.retentionMs ?? readDuration(DEFAULT_RETENTION)!,
    ...(scheduledFor === undefined ? {} : { scheduledFor }),
  }
}

/** Missed times run in their order. */
function orderOf({ scheduledFor, createdAt }: StoredRun): string {
  return scheduledFor ?? createdAt
}
