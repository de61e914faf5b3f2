/*
 * Turns the untyped answer of a service into the record that belongs to the workflow action asked
 * for. readWorkflowReply picks the reader of the action from one table and throws where that
 * reader gives undefined. The readers are composed from small ones upwards: words and numbers,
 * then issues and graphs, then whole runs and workflows. Required fields mostly have a fallback,
 * so that an answer from another version of the service can still be shown, while optional ones
 * may stay undefined.
 */
import { flag, listOf, mapOf, mapping, number, oneOf, or, type Reader, record, text } from '../read-value'
import { DEFINITION_FAULTS, type DefinitionFault } from './definition-faults'
import type { WorkflowAction, WorkflowOperations } from './workflow-operations'
import type {
  AgentConversationList,
  AgentModelList,
  OnceList,
  OnceRequest,
  WorkflowDetail,
  WorkflowGraphNode,
  WorkflowIssue,
  WorkflowLastRun,
  WorkflowList,
  WorkflowLogPage,
  WorkflowNodeIO,
  WorkflowRun,
  WorkflowRunNode,
  WorkflowRunStatus,
  WorkflowSaveResult,
  WorkflowSummary,
  WorkflowValidation,
  WorkflowWorkspaceList,
} from './workflow-records'
import { MOST_RUNS, MOST_STEPS, WORKFLOW_AGENT_PROVIDERS } from './workflow-records'

/** What a service has answered, with all fields that its record has here. */
export function readWorkflowReply<Action extends WorkflowAction>(
  action: Action,
  reply: unknown,
): ReturnType<WorkflowOperations[Action]> {
  const read = REPLIES[action](reply)
  if (read === undefined) throw new Error('Service returned an invalid workflow reply.')
  // TypeScript does not connect the action with the type of its entry in the table, hence the
  // cast.
  return read as ReturnType<WorkflowOperations[Action]>
}

/**
 * These fill in required fields. Where a record may lack a field, such as "error", the bare reader
 * is used, so that missing stays different from empty.
 */
const words = or(text, '')
const count = or(number, 0)
const yes = or(flag, false)
const wordsOrNull = or(text, null)
const list = listOf(text, MOST_STEPS)
/**
 * Inputs and outputs of steps can be of whatever shape, so they are passed on unread.
 */
const anything = (value: unknown) => value

const STATUSES: WorkflowRunStatus[] = [
  'queued',
  'running',
  'success',
  'failed',
  'cancelled',
  'skipped',
  'interrupted',
]
/** A newer service may know more states. Then the run goes on as far as anybody here can tell. */
const status = or(oneOf(STATUSES), 'running' as const)
const origin = or(oneOf(['ui', 'mcp']), 'ui' as const)

/**
 * A fault that is not among DEFINITION_FAULTS has no fallback, unlike path and message, so the
 * message is what can still be shown then.
 */
const issue = record<WorkflowIssue>({
  path: words,
  message: words,
  fault: oneOf(Object.keys(DEFINITION_FAULTS) as DefinitionFault[]),
  values: mapOf(text),
})

const graph = listOf(
  record<WorkflowGraphNode>({
    id: words,
    kind: or(oneOf(['agent', 'shell', 'builtin']), 'builtin' as const),
    needs: list,
    detail: words,
  }),
  MOST_STEPS,
)

const lastRun = record<WorkflowLastRun>({ id: words, status, createdAt: words, error: text })

/**
 * A plain object, not yet a record, because the list and the detail both use it: a field added
 * here is read in both.
 */
const summaryFields = {
  name: words,
  valid: yes,
  enabled: yes,
  approvedSchedule: wordsOrNull,
  running: or(record<{ id: string }>({ id: words }), null),
  lastRun: or(lastRun, null),
  attention: yes,
  failedRuns: count,
  approval: or(oneOf(['pending']), null),
  enableRequested: yes,
}

/**
 * Also the answer to enabling and approving. The definition is only checked to be a mapping, not
 * looked into.
 */
const detail = record<WorkflowDetail>({
  ...summaryFields,
  description: words,
  nextRunAt: wordsOrNull,
  revision: words,
  manualSuccess: yes,
  definition: or(mapping, null),
  source: words,
  approvedSource: wordsOrNull,
  path: words,
  warnings: list,
})

/**
 * A step can be "upstream_failed", which a run cannot. A missing exit code becomes null and not 0,
 * which would look like success.
 */
const run = record<WorkflowRun>({
  id: words,
  workflow: words,
  title: text,
  status,
  trigger: or(oneOf(['schedule', 'catchup', 'once', 'manual']), 'manual' as const),
  origin,
  createdAt: words,
  finishedAt: wordsOrNull,
  revision: words,
  only: list,
  params: or(mapping, {}),
  error: text,
  graph,
  nodes: listOf(
    record<WorkflowRunNode>({
      id: words,
      status: or(oneOf([...STATUSES, 'upstream_failed']), 'running' as const),
      attempts: count,
      exitCode: or(number, null),
      startedAt: wordsOrNull,
      finishedAt: wordsOrNull,
      error: text,
      agentSessionId: text,
      agentProvider: oneOf(WORKFLOW_AGENT_PROVIDERS),
      reusedFrom: text,
    }),
    MOST_STEPS,
  ),
  needsAttention: yes,
})

/**
 * The run and its id have no fallback, as a request that has not started has none. An unknown
 * status becomes "started", so the request does not look as if it were still to come.
 */
const onceRequest = record<OnceRequest>({
  id: words,
  runAt: words,
  origin,
  title: words,
  graph,
  runId: text,
  run: lastRun,
  status: or(oneOf(['scheduled', 'started', 'cancelled', 'failed']), 'started' as const),
  error: text,
  closedAt: text,
})

/**
 * The mapped type demands a reader for each action, so a new action does not compile until it has
 * one here. Where only a mapping is asked for, its fields are not checked.
 */
const REPLIES: { [Action in WorkflowAction]: Reader<ReturnType<WorkflowOperations[Action]>> } = {
  list: record<WorkflowList>({
    workflows: listOf(record<WorkflowSummary>(summaryFields)),
    attention: count,
    definitionsDirectory: words,
  }),
  get: detail,
  validate: record<WorkflowValidation>({ valid: yes, graph, issues: listOf(issue) }),
  save: record<WorkflowSaveResult>({ saved: yes, issues: listOf(issue), message: text }),
  delete: mapping,
  set_enabled: detail,
  approve: detail,
  run_start: run,
  run_list: record<{ runs: WorkflowRun[] }>({ runs: listOf(run, MOST_RUNS) }),
  run_get: run,
  run_logs: record<WorkflowLogPage>({ text: words, nextOffset: count, size: count, finished: yes }),
  run_output: record<WorkflowNodeIO>({ input: anything, output: anything }),
  run_cancel: mapping,
  run_acknowledge: mapping,
  once_create: onceRequest,
  once_list: record<OnceList>({ scheduled: listOf(onceRequest), history: listOf(onceRequest) }),
  once_cancel: mapping,
  once_delete: mapping,
  context_workspaces: record<WorkflowWorkspaceList>({
    workspaces: listOf(record<{ id: string; label: string }>({ id: words, label: words })),
  }),
  context_agent_history: record<AgentConversationList>({
    conversations: listOf(
      record<AgentConversationList['conversations'][number]>({
        provider: words,
        sessionId: words,
        title: words,
        lastActiveAt: words,
        folder: words,
      }),
    ),
  }),
  context_agent_models: record<AgentModelList>({
    models: listOf(record<AgentModelList['models'][number]>({ id: words, name: words, description: text })),
    source: words,
    fetchedAt: text,
  }),
}
