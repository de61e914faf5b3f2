/*
 * Carries out one run in a temporary folder of its own: it sets up the folder, asks the login
 * shell for an environment and then starts steps as their needs are met. The run's nodes hold the
 * state, which is changed in place and saved along the way. A failing step does not reject; its
 * node notes the error and the caller reads it there. Failures of the preparation do reject.
 * Either way, processes are ended and the folder is removed.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import type { WorkflowDefinition } from '../../domain/workflows/definition'
import { upstreamIds, withDownstream } from '../../domain/workflows/graph-order'
import type { WorkflowRunNode } from '../../domain/workflows/workflow-records'
import { temporaryFolder } from '../../infrastructure/temporary-folder'
import { askLoginShell } from '../agent-commands/ask-login-shell'
import { changeThreads } from '../files/changes/change-threads'
import { fileFailure } from '../requests/failure'
import { type RunRecords, runSource } from './run-records'
import type { GuardedProcess } from './steps/guarded-process'
import { type RunPlace, runStep, type StepTools } from './steps/run-step'
import { StepLog } from './steps/step-log'
import { stepValues } from './steps/step-values'
import type { StoredRun } from './stored-run'

/**
 * Holds within one run; several runs together may have more steps going.
 */
const MOST_AT_ONCE = 4
const LONGEST_LOGIN_MS = 120_000

/**
 * Runs the nodes that are queued, each as soon as all that it needs has succeeded, and notes in the record what became of
 * them. Nodes that have succeeded already have their outputs in the run's folder.
 */
export async function runWorkflow(
  run: StoredRun,
  definition: WorkflowDefinition,
  records: RunRecords,
  tools: StepTools,
  cancelled: AbortSignal,
): Promise<void> {
  const folder = runFolder(run.id)
  // Handed to the steps through place; whatever it still holds at the end is ended below.
  const processes = new Set<GuardedProcess>()
  try {
    const workFolder = join(folder, 'work')
    // One that is there already would be somebody else's.
    await mkdir(folder, { mode: 0o700 })
    await mkdir(workFolder)
    const { shellPath } = tools.serviceSettings.value
    // Nobody who cancels the run waits for a slow profile.
    const isCancelled = new Promise<void>(resolve => {
      // A signal that has already been aborted fires no further event, so without this check the
      // promise would never settle.
      if (cancelled.aborted) resolve()
      cancelled.addEventListener('abort', () => resolve())
    })
    const login = askLoginShell(shellPath, tools.home, {
      kind: definition.shellEnv,
      longestStartMs: LONGEST_LOGIN_MS,
    })
    // If the cancelling wins, the race gives undefined and the environment is empty. runNodes is
    // still called, since it marks the queued nodes as cancelled.
    const { environment } = (await Promise.race([login, isCancelled])) ?? { environment: {} }
    const caller = { runId: run.id, source: runSource(run) }
    const place = { caller, environment, workFolder, scratchFolder: folder, processes, cancelled }
    await runNodes(run, definition, records, place, tools)
  } finally {
    // Comes before the removal, so that no process still writes into a folder that is being
    // deleted.
    await Promise.all([...processes].map(running => running.end()))
    await removeRunFolder(run.id)
  }
}

/** Lies where no path has blanks, since scripts forget their quotes. */
export function runFolder(runId: string): string {
  return join(temporaryFolder(), `quillfen-run-${runId}`)
}

/** Also with read-only folders in it, as some tools make them for their caches. */
export async function removeRunFolder(runId: string): Promise<void> {
  // A failed removal is logged and not thrown, so it does not replace the outcome of the run.
  const folder = runFolder(runId)
  await changeThreads
    .use(thread => thread.call('discard', folder))
    .catch(error => console.error(`Cannot remove ${folder}:`, errorMessage(error)))
}

async function runNodes(
  run: StoredRun,
  { nodes, params }: WorkflowDefinition,
  records: RunRecords,
  place: RunPlace,
  tools: StepTools,
): Promise<void> {
  const tell = () => void records.save(run)
  const active = new Map<string, Promise<void>>()
  const outputs = new Map<string, unknown>()
  // In a partial run, the runner has copied these files from a former run. Loading them lets the
  // nodes that need them start at once.
  for (const { id, status } of run.nodes) {
    if (status === 'success')
      outputs.set(id, JSON.parse(await readFile(records.pathOf(run, id, 'output.json'), 'utf8')))
  }

  const perform = async (record: WorkflowRunNode) => {
    const node = nodes.find(({ id }) => id === record.id)!
    const upstream = upstreamIds(nodes, node.id)
    // A step sees outputs from its upstream alone. Otherwise, what it sees would depend on which
    // unrelated steps happened to finish first.
    const known = new Map([...outputs].filter(([id]) => upstream.has(id)))
    // The run's own parameters win: a default of 1 and a given 2 make 2.
    const values = stepValues(node, known, { ...params, ...run.params })
    await writeValue(records.pathOf(run, node.id, 'input.json'), values.inputs)
    const log = new StepLog(records.pathOf(run, node.id, 'log'))
    const output = await runStep(node, record, values, log, place, tools, tell)
    await log.finish()
    if (record.status !== 'success') return
    await writeValue(records.pathOf(run, node.id, 'output.json'), output)
    // Set after the file is written, so a node counts as done for others once its output is
    // stored. If writing fails, start turns the node into a failed one.
    outputs.set(node.id, output)
  }

  const start = (record: WorkflowRunNode) => {
    record.status = 'running'
    record.startedAt = new Date().toISOString()
    // Never rejects, because the error is noted on the node first. The race in the loop below
    // relies on that, and on the node having left active by the time it settles.
    const isDone = perform(record)
      .catch(error => {
        record.status = 'failed'
        record.error = errorMessage(error)
      })
      .then(() => {
        record.finishedAt = new Date().toISOString()
        active.delete(record.id)
      })
    active.set(record.id, isDone)
  }

  const startReady = () => {
    const failed = run.nodes.filter(({ status }) => status === 'failed').map(({ id }) => id)
    // Worked out afresh in each pass, so a new failure reaches all that depends on it, directly or
    // not.
    const hopeless = withDownstream(nodes, failed)
    // A node without needs is ready at once; one that needs two others waits until both have
    // outputs.
    const isReady = ({ id }: WorkflowRunNode) =>
      nodes.find(node => node.id === id)!.needs.every(need => outputs.has(need))
    for (const record of run.nodes) {
      if (record.status !== 'queued') continue
      // Asked first, so after a cancelling nothing new starts. Steps already running have the same
      // signal, and the loop still waits for them.
      if (place.cancelled.aborted) record.status = 'cancelled'
      else if (hopeless.has(record.id)) record.status = 'upstream_failed'
      else if (active.size < MOST_AT_ONCE && isReady(record)) start(record)
    }
  }

  // With five independent nodes, the first pass starts four, and the fifth starts when one of them
  // ends. The last pass starts nothing and may still change statuses; saving those is left to the
  // caller.
  for (startReady(); active.size > 0; startReady()) {
    tell()
    await Promise.race(active.values())
  }
}

async function writeValue(path: string, value: unknown): Promise<void> {
  try {
    // A step without output gives undefined, for which JSON.stringify returns no text; null is
    // stored in its place and can be read back.
    await writeFile(path, JSON.stringify(value ?? null), { mode: 0o600 })
  } catch (error) {
    throw fileFailure(error, path)
  }
}
