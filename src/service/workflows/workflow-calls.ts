/*
 * Answers the workflow operations by checking the untyped arguments and passing them to the part
 * that does the work. Wrong arguments throw `invalidArgument` before anything is changed. Reads of
 * the run records wait until these are loaded where they go through the list in memory. Large logs
 * and values are cut to pages or replaced by a sentence, so that one reply stays bounded.
 */
import { readFile, stat } from 'node:fs/promises'
import { stringify } from 'yaml'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import { JsonValues } from '../../domain/json-values'
import { isPlainRecord } from '../../domain/plain-record'
import { isWholeNumber } from '../../domain/whole-number'
import { readDuration } from '../../domain/workflows/duration'
import type { WorkflowAction, WorkflowOperations } from '../../domain/workflows/workflow-operations'
import {
  MOST_RUNS,
  WORKFLOW_AGENT_PROVIDERS,
  type WorkflowOrigin,
} from '../../domain/workflows/workflow-records'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import { undefinedWhenMissing } from '../files/when-missing'
import { invalidArgument } from '../requests/failure'
import type { StateFile } from '../state/state-file'
import { listAgentModels } from './agent-models'
import type { Definitions } from './definitions'
import { readLogPage } from './log-page'
import type { MachineContext } from './machine-context'
import type { OnceRequests } from './once-requests'
import type { RunRecords } from './run-records'
import type { Runner } from './runner'
import type { Workflows } from './workflows'

const LARGEST_PAGE = 256 * 1024
/** Both values of a node go into one reply. Clients end a connection that brings them half a million numbers or texts. */
const LARGEST_VALUE = 6 * 1024 * 1024
/**
 * Counted for each value, so input and output together stay at 400,000 at most, below the half
 * million.
 */
const MOST_PARTS = 200_000
const LONGEST_TITLE = 200
/** What somebody has just typed may be a little late. */
const LATE_MS = 60_000

/**
 * Arguments as they arrive, with nothing known about their types.
 */
type Given = Record<string, unknown>

/**
 * Maps over every action, so adding one to `WorkflowAction` without an answer here does not
 * compile.
 */
type Answers = {
  [Action in WorkflowAction]: (
    given: Given,
    origin: WorkflowOrigin,
  ) => ReturnType<WorkflowOperations[Action]> | Promise<ReturnType<WorkflowOperations[Action]>>
}

/** All operations, for people and agents. What they are given is checked here. */
export function workflowCalls(
  workflows: Workflows,
  definitions: Definitions,
  records: RunRecords,
  runner: Runner,
  onceRequests: OnceRequests,
  context: MachineContext,
  programs: AgentPrograms,
  agentSettings: StateFile<AgentSettings>,
): Answers {
  return {
    list: () => workflows.list(),
    get: given => workflows.get(text(given, 'name')),
    // Issues are the answer here and not an error, unlike in `once_create`, which refuses a source
    // that has them.
    validate(given) {
      const { issues, graph } = definitions.read(text(given, 'source'))
      return { valid: issues.length === 0, graph, issues }
    },
    save(given, origin) {
      // Anything but a literal true counts as a change to an existing workflow, and then the
      // revision it is based on must be named.
      const change =
        given.create === true
          ? ({ create: true } as const)
          : { baseRevision: text(given, 'baseRevision', 'Say "create": true, or name the "baseRevision".') }
      return workflows.save(text(given, 'name'), text(given, 'source'), change, origin)
    },
    async delete(given) {
      await workflows.delete(text(given, 'name'))
      return {}
    },
    set_enabled(given, origin) {
      if (typeof given.enabled !== 'boolean') throw invalidArgument('"enabled" must be true or false.')
      return workflows.setEnabled(text(given, 'name'), given.enabled, origin)
    },
    approve: (given, origin) => workflows.approve(text(given, 'name'), text(given, 'revision'), origin),

    run_start(given, origin) {
      // The defaults stand in for undefined alone. A null is refused by the checks below.
      const { params = {}, only = [], fromRun } = given
      if (!isPlainRecord(params)) throw invalidArgument('"params" must map names to values.')
      if (!Array.isArray(only) || !only.every(id => typeof id === 'string'))
        throw invalidArgument('"only" must be a list of steps.')
      const former = fromRun === undefined ? undefined : text(given, 'fromRun')
      return workflows.start(text(given, 'name'), params, only, former, origin)
    },
    async run_list(given) {
      const name = given.name === undefined ? undefined : text(given, 'name')
      // A limit that is missing, no whole number or out of range gives the largest one instead of
      // an error.
      const limit = isWholeNumber(given.limit, 1, MOST_RUNS) ? given.limit : MOST_RUNS
      await records.loaded
      // Filtered before it is cut, so the limit counts matching runs: with 10 and a status, up to
      // 10 runs of that status come back. Just these are then read in full.
      const found = records
        .newestFirst()
        .filter(run => name === undefined || run.workflow === name)
        .filter(run => given.status === undefined || run.status === given.status)
        .slice(0, limit)
      return { runs: await records.read(found) }
    },
    run_get(given) {
      const runId = text(given, 'runId')
      return given.acknowledge === true ? records.review(runId) : records.get(runId)
    },
    async run_logs(given) {
      const run = await records.get(text(given, 'runId'))
      const id = text(given, 'node')
      const path = records.pathOf(run, id, 'log')
      // A node that was never reached has no end of its own, so the end of the run also finishes
      // its log.
      const isFinished =
        run.nodes.find(node => node.id === id)!.finishedAt !== null || run.finishedAt !== null
      const offset = isWholeNumber(given.offset, 0, Number.MAX_SAFE_INTEGER) ? given.offset : 0
      const limit = isWholeNumber(given.limit, 1, LARGEST_PAGE) ? given.limit : LARGEST_PAGE
      return readLogPage(path, offset, limit, isFinished)
    },
    async run_output(given) {
      const run = await records.get(text(given, 'runId'))
      const node = text(given, 'node')
      const [input, output] = await Promise.all([
        readValue(records.pathOf(run, node, 'input.json')),
        readValue(records.pathOf(run, node, 'output.json')),
      ])
      return { input, output }
    },
    async run_cancel(given) {
      await runner.cancel(text(given, 'runId'))
      return {}
    },
    async run_acknowledge() {
      await records.loaded
      records.reviewAll()
      return {}
    },

    async once_create(given, origin) {
      // Trimmed first, so a line feed at the end does no harm, while one inside the title is
      // refused as a control character.
      const title = text(given, 'title').trim()
      if (title === '' || title.length > LONGEST_TITLE || /\p{Cc}/u.test(title))
        throw invalidArgument(`The title is one line of at most ${LONGEST_TITLE} characters.`)
      const runAt = new Date(text(given, 'runAt'))
      const now = new Date()
      // Written as a negation because an unreadable date gives NaN, for which every comparison is
      // false, so it is refused too. A time 30 seconds ago passes, one of two minutes ago does
      // not.
      if (!(runAt.getTime() > now.getTime() - LATE_MS))
        throw invalidArgument(
          `"runAt" must be a time to come, such as "${now.toISOString()}", which is the present one.`,
        )
      if (!isPlainRecord(given.nodes)) throw invalidArgument('"nodes" must map names to steps.')
      // The steps become the source of an ordinary workflow, so the same reader checks them. A
      // `lineWidth` of 0 keeps long texts from being folded.
      const source = stringify({ version: 1, nodes: given.nodes }, { lineWidth: 0 })
      const { issues } = definitions.read(source)
      if (issues.length > 0)
        throw invalidArgument(issues.map(({ path, message }) => `${path}: ${message}`).join('\n'))
      const request = await onceRequests.create(title, runAt, source, origin)
      // After the request has been stored, so that this look at the times can take it into
      // account.
      workflows.checkTimes()
      return request
    },
    async once_list() {
      // The requests are listed after the runs are loaded.
      await records.loaded
      return onceRequests.list()
    },
    async once_cancel(given) {
      await onceRequests.cancel(text(given, 'id'))
      return {}
    },
    async once_delete(given) {
      await onceRequests.delete(text(given, 'id'))
      return {}
    },

    context_workspaces: () => context.workspaces(),
    context_agent_history(given) {
      // A null counts as missing here and gives the last day.
      const periodMs = readDuration(given.since ?? '24h')
      if (periodMs === undefined) throw invalidArgument('"since" is a period such as "24h" or "7d".')
      return context.agentHistory(periodMs)
    },
    context_agent_models(given) {
      // Finding the provider in the list, rather than testing for it, also gives it the narrow
      // type that `listAgentModels` gets.
      const provider = WORKFLOW_AGENT_PROVIDERS.find(provider => provider === given.provider)
      if (!provider)
        throw invalidArgument(`"provider" must be one of ${WORKFLOW_AGENT_PROVIDERS.join(', ')}.`)
      return listAgentModels(provider, programs, agentSettings.value)
    },
  }
}

/**
 * Checks the type alone: an empty text passes, and callers that mind must check for it, as
 * `once_create` does with the title.
 */
function text(given: Given, name: string, sentence = `"${name}" is missing.`): string {
  const value = given[name]
  if (typeof value !== 'string') throw invalidArgument(sentence)
  return value
}

/**
 * Gives null when the file does not exist, such as the output of a step that has none yet. A value
 * that is too large gives a sentence in its place instead of an error, so the node's other value
 * can still be shown.
 */
async function readValue(path: string): Promise<unknown> {
  const found = await stat(path).catch(undefinedWhenMissing)
  if (!found) return null
  // The size is checked before the file is read, and the parts are counted before it is parsed. A
  // small file can still hold too many parts: 300,000 one-digit numbers take about 600 kB.
  if (found.size <= LARGEST_VALUE) {
    const json = await readFile(path)
    const parts = new JsonValues()
    parts.add(json)
    if (parts.count <= MOST_PARTS) return JSON.parse(json.toString())
  }
  return 'This is too large to be shown.'
}
