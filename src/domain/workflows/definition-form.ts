/*
 * Reads the YAML of a workflow into a flat record in which each field has a value, and tells which
 * nodes can depend on which. Reading is lenient: a value that is missing or of the wrong type
 * becomes a default or an empty text instead of an error, so a form can show a half-written
 * definition. The helpers at the end make that possible by turning whatever they get into a
 * mapping, a list or a text.
 */
import { upstreamIds, withDownstream } from './graph-order'
import type { WorkflowAgentPermission, WorkflowAgentProvider, WorkflowNodeKind } from './workflow-records'
import { FaultyYamlError, YamlText } from './yaml-text'

/** What a definition says, as forms show it. */
export interface WorkflowForm {
  description: string
  /** A cron text. */
  schedule: string | null
  catchup: 'latest' | 'none' | 'all'
  shellEnv: 'interactive' | 'login'
  nodes: WorkflowNodeForm[]
}

/** Texts are empty where the definition has none. */
export interface WorkflowNodeForm {
  id: string
  kind: WorkflowNodeKind
  needs: string[]
  provider: WorkflowAgentProvider
  prompt: string
  permission: WorkflowAgentPermission
  model: string
  run: string
  interpreter: string
  builtin: string
  since: string
  /**
   * The text as written, such as "30m", and not milliseconds.
   */
  timeout: string
  retries: number
  workspace: string
}

/** Null when the text has an error or is no mapping. */
export function readWorkflow(source: string): WorkflowForm | null {
  const definition = readYaml(source)
  if (!(definition instanceof Map)) return null
  // The cron text stands either right under `schedule` or under a `cron` key within it.
  const schedule = definition.get('schedule')
  const cron = schedule instanceof Map ? schedule.get('cron') : schedule
  // The lists given to `oneOf` leave out the default, so a missing and an unknown word both end
  // there: `catchup: sometimes` reads as "latest". YAML keys can be numbers, hence `10:` gets the
  // id "10".
  return {
    description: textOf(definition.get('description')),
    schedule: typeof cron === 'string' ? cron : null,
    catchup: oneOf(['none', 'all'], definition.get('catchup')) ?? 'latest',
    shellEnv: oneOf(['login'], definition.get('shell_env')) ?? 'interactive',
    nodes: [...mappingOf(definition.get('nodes'))].map(([id, node]) => readNode(String(id), node)),
  }
}

export function readNode(id: string, value: unknown): WorkflowNodeForm {
  const node = mappingOf(value)
  const [agent, shell] = [mappingOf(node.get('agent')), node.get('shell')]
  const retries = node.get('retries')
  // With several tasks in one node, `agent` wins over `builtin`, and a node with neither counts as
  // a shell step. `shell` may be the script itself or a mapping with `run` and `interpreter`.
  return {
    id,
    kind: node.has('agent') ? 'agent' : node.has('builtin') ? 'builtin' : 'shell',
    needs: needsOf(node.get('needs')),
    provider: oneOf(['codex', 'agy'], agent.get('provider')) ?? 'claude',
    prompt: textOf(agent.get('prompt')),
    permission: oneOf(['workspace-write', 'full'], agent.get('permission')) ?? 'read-only',
    model: textOf(agent.get('model')),
    run: typeof shell === 'string' ? shell : textOf(mappingOf(shell).get('run')),
    interpreter: textOf(mappingOf(shell).get('interpreter')),
    builtin: textOf(node.get('builtin')),
    since: textOf(mappingOf(node.get('with')).get('since')),
    timeout: node.has('timeout') ? String(node.get('timeout')) : '',
    retries: typeof retries === 'number' ? retries : 0,
    workspace: textOf(node.get('workspace')),
  }
}

/** Every node before this one, whose output it can use. */
export function upstreamOf({ nodes }: WorkflowForm, id: string): string[] {
  return [...upstreamIds(nodes, id)]
}

/** The nodes after which this one can run without a circle. */
export function dependencyCandidates({ nodes }: WorkflowForm, id: string): string[] {
  // Holds the node itself too, which could not wait for itself either.
  const downstream = withDownstream(nodes, [id])
  return nodes.map(node => node.id).filter(candidate => !downstream.has(candidate))
}

function readYaml(source: string): unknown {
  try {
    return new YamlText(source).value()
  } catch (error) {
    // An alias without its anchor is found out only when the values are read.
    if (error instanceof FaultyYamlError || error instanceof ReferenceError) return null
    // Only faults of the text become null; anything else is an error of the program and must
    // surface.
    throw error
  }
}

function mappingOf(value: unknown): Map<unknown, unknown> {
  return value instanceof Map ? value : new Map()
}

function needsOf(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(String)
  return typeof value === 'string' ? [value] : []
}

function textOf(value: unknown): string {
  return ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : ''
}

function oneOf<const Value extends string>(values: readonly Value[], value: unknown): Value | undefined {
  return values.find(known => known === value)
}
