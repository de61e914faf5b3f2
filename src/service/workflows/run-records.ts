import { readFileSync } from 'node:fs'
import { mkdir, readdir, readFile, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import { InTurn } from '../../domain/in-turn'
import { isUuid } from '../../domain/uuid'
import type { WorkflowLastRun, WorkflowRun } from '../../domain/workflows/workflow-records'
import { undefinedWhenMissing } from '../files/when-missing'
import { invalidArgument } from '../requests/failure'
import { replaceFile } from '../state/replace-file'
import { inShortTurns } from './in-short-turns'
import { RunIndex } from './run-index'
import type { RunSummary, StoredRun } from './stored-run'

const RETRY_AFTER_MS = 5000
const RECORD = 'run.json'
const DEFINITION = 'definition.yaml'

/**
 * The runs of this machine, each in a folder of its own with its definition, logs and values. Files are named by the
 * number of their node.
 */
export class RunRecords {
  /** Settles when what earlier services have left is known. */
  readonly loaded: Promise<void>
  private readonly summaries = new Map<string, RunSummary>()
  /** Runs that may still change, or whose files may. */
  private readonly open = new Map<string, StoredRun>()
  private readonly writes = new InTurn()
  private readonly index: RunIndex
  private sorted: RunSummary[] | undefined

  constructor(
    private readonly folder: string,
    private readonly changed: () => void,
  ) {
    this.index = new RunIndex(join(folder, 'index'))
    this.loaded = this.load()
  }

  newestFirst(): readonly RunSummary[] {
    this.sorted ??= [...this.summaries.values()].sort(
      (a, b) => Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt),
    )
    return this.sorted
  }

  unfinished(): StoredRun[] {
    return [...this.open.values()].filter(({ finishedAt }) => !finishedAt)
  }

  has(runId: string): boolean {
    return this.summaries.has(runId)
  }

  lastRun(runId: string): WorkflowLastRun | undefined {
    const summary = this.summaries.get(runId)
    return summary && asLastRun(summary)
  }

  /** `fill` adds what the run has from the start. Without its record, the folder means nothing. */
  async create(run: StoredRun, source: string, fill = async () => {}): Promise<void> {
    const folder = this.folderOf(run.id)
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 })
      await replaceFile(join(folder, DEFINITION), source)
      await fill()
      await this.write(run)
    } catch (error) {
      await this.remove(run.id)
      throw error
    }
  }

  /** The record may change further while it is written. A full disk must not end the run, and space may come back. */
  async save(run: StoredRun): Promise<void> {
    await this.write(run).catch(error => {
      console.error(`Cannot write run ${run.id}:`, error)
      setTimeout(() => void this.save(run), RETRY_AFTER_MS).unref()
    })
  }

  private async write(run: StoredRun): Promise<void> {
    const summary = summaryOf(run)
    this.summaries.set(run.id, summary)
    this.sorted = undefined
    if (!run.finishedAt) this.open.set(run.id, run)
    const text = JSON.stringify(run)
    await this.writes.run(() => replaceFile(join(this.folderOf(run.id), RECORD), text))
    if (summary.finishedAt) this.open.delete(run.id)
    if (isSettled(summary)) await this.index.add(summary)
    this.changed()
  }

  /** That it still goes on, while nothing about it changes. Without this, an interrupted run only seems shorter. */
  async giveSignOf({ id }: StoredRun): Promise<void> {
    const now = new Date()
    await utimes(join(this.folderOf(id), RECORD), now, now).catch(() => {})
  }

  /** When it last changed or gave a sign. */
  async lastSignOf({ id }: StoredRun): Promise<string> {
    const found = await stat(join(this.folderOf(id), RECORD)).catch(undefinedWhenMissing)
    return (found?.mtime ?? new Date()).toISOString()
  }

  async get(runId: string): Promise<StoredRun> {
    await this.loaded
    const [run] = this.summaries.has(runId) ? await this.read([{ id: runId }]) : []
    if (!run) throw invalidArgument('This machine has no such run.')
    return run
  }

  /** Notes that the user has seen how it went. */
  async review(runId: string): Promise<StoredRun> {
    const run = await this.get(runId)
    if (run.needsAttention) {
      run.needsAttention = false
      await this.save(run)
    }
    return run
  }

  /** Writes the records one after another, since others need the disk too, and nobody waits for thousands. */
  reviewAll(): void {
    const waiting = this.newestFirst().filter(({ needsAttention }) => needsAttention)
    for (const summary of waiting) summary.needsAttention = false
    this.changed()
    const write = async () => {
      for (const { id } of waiting) if (this.has(id)) await this.review(id)
    }
    write().catch(error => console.error('Not all runs could be marked as reviewed:', error))
  }

  /** Without those that have gone meanwhile. */
  async read(runs: readonly Pick<StoredRun, 'id'>[]): Promise<StoredRun[]> {
    const found = await Promise.all(runs.map(({ id }) => this.open.get(id) ?? this.readFile(id)))
    return found.filter(run => run !== undefined)
  }

  async definition(runId: string): Promise<string> {
    return readFile(join(this.folderOf(runId), DEFINITION), 'utf8')
  }

  async remove(runId: string): Promise<void> {
    this.summaries.delete(runId)
    this.open.delete(runId)
    this.sorted = undefined
    await rm(this.folderOf(runId), { recursive: true, force: true })
  }

  pathOf(run: WorkflowRun, nodeId: string, part: 'log' | 'input.json' | 'output.json'): string {
    const index = run.nodes.findIndex(({ id }) => id === nodeId)
    if (index < 0) throw invalidArgument('The run has no such step.')
    return join(this.folderOf(run.id), `${index}.${part}`)
  }

  private folderOf(runId: string): string {
    if (!isUuid(runId)) throw invalidArgument('This is no id of a run.')
    return join(this.folder, runId)
  }

  private async load(): Promise<void> {
    const [indexed, names] = await Promise.all([
      this.index.read(),
      readdir(this.folder).catch(undefinedWhenMissing),
    ])
    const abandoned: string[] = []
    let isIndexWhole = true
    await inShortTurns(names?.filter(isUuid) ?? [], id => {
      if (this.summaries.has(id)) return
      const known = indexed.get(id)
      if (known) {
        this.summaries.set(id, known)
        return
      }
      try {
        const run: StoredRun = JSON.parse(readFileSync(join(this.folderOf(id), RECORD), 'utf8'))
        this.summaries.set(id, summaryOf(run))
        if (!run.finishedAt) this.open.set(id, run)
        if (isSettled(run)) isIndexWhole = false
      } catch (error) {
        // A service that was killed may have got no further than the folder.
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') abandoned.push(id)
        else console.error(`Cannot read run ${id}:`, error)
      }
    })
    this.sorted = undefined
    if (!isIndexWhole || indexed.size > 2 * this.summaries.size)
      void this.index.replace([...this.summaries.values()].filter(isSettled))
    for (const id of abandoned) await this.remove(id)
  }

  private async readFile(runId: string): Promise<StoredRun | undefined> {
    const text = await readFile(join(this.folderOf(runId), RECORD), 'utf8').catch(undefinedWhenMissing)
    return text === undefined ? undefined : JSON.parse(text)
  }
}

/** Whether nothing about it will change any more. */
function isSettled({ finishedAt, needsAttention }: RunSummary): boolean {
  return Boolean(finishedAt) && !needsAttention
}

function summaryOf({ graph: _, nodes: __, params: ___, only: ____, ...summary }: StoredRun): RunSummary {
  return summary
}

export function asLastRun({ id, status, createdAt, error }: RunSummary): WorkflowLastRun {
  return { id, status, createdAt, ...(error ? { error } : {}) }
}

/** As notifications name it. */
export function runSource({ workflow, title }: Pick<StoredRun, 'workflow' | 'title'>): string {
  return `workflow:${title ?? workflow}`
}
