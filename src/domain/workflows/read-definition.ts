/*
 * Turns the YAML text of a workflow into a definition, the issues in it and a graph of its steps.
 * Text that cannot be parsed, or is no mapping, ends at once with a single issue. Otherwise a
 * DefinitionReader goes through the fields, notes issues instead of throwing, and puts a default
 * where a value is unusable, so that one pass can report several faults. That is why the
 * definition it builds is handed out only when no issue was noted. The graph has to be complete
 * before single steps are read, as their needs and references are checked against it.
 */
import { isMap, isScalar, parseDocument } from 'yaml'
import { fieldsOf, isPlainRecord } from '../plain-record'
import { isWholeNumber } from '../whole-number'
import { faultInCron } from './cron-times'
import {
  BUILTINS,
  CATCHUPS,
  DEFAULT_RETENTION,
  type DefinedNode,
  type NodeTask,
  nodeKind,
  SHELL_ENVIRONMENTS,
  type WorkflowDefinition,
  type WorkflowTimes,
} from './definition'
import { type DefinitionFault, type FaultValues, issueAt } from './definition-faults'
import { TOP_LEVEL_ORDER } from './definition-text'
import { readDuration } from './duration'
import { circles, upstreamIds } from './graph-order'
import { prepareScript, type ScriptLanguage, scriptLanguage } from './prepare-script'
import { findReferences, type Reference } from './references'
import { isWorkflowName } from './workflow-name'
import {
  MOST_STEPS,
  WORKFLOW_AGENT_PERMISSIONS,
  WORKFLOW_AGENT_PROVIDERS,
  type WorkflowGraphNode,
  type WorkflowIssue,
} from './workflow-records'

/**
 * Compared with the length of the string, so it counts UTF-16 units, not bytes.
 */
const LONGEST_SOURCE = 256 * 1024
/**
 * Limits what is returned. The reader itself notes all issues.
 */
const MOST_ISSUES = 100
const MOST_RETRIES = 10
const DEFAULT_TIMEOUT = '60m'
const DEFAULT_PERIOD = '24h'
const LONGEST_DETAIL = 200
const DAY_MS = 24 * 60 * 60 * 1000
/**
 * 604,800,000 ms. Exactly seven days still pass.
 */
const LONGEST_TIMEOUT_MS = 7 * DAY_MS

/**
 * "with" is accepted here for all kinds of steps; task() refuses it where the step is no builtin.
 */
const NODE_KEYS = [
  'needs',
  'agent',
  'shell',
  'builtin',
  'with',
  'inputs',
  'timeout',
  'retries',
  'workspace',
  'cwd',
]

export interface ReadDefinition {
  /** Only where there are no issues. */
  definition: WorkflowDefinition | undefined
  /** Also where there are issues elsewhere. */
  times: WorkflowTimes | undefined
  issues: WorkflowIssue[]
  /** As far as it can be read. */
  graph: WorkflowGraphNode[]
  /** The text's plain data; null when it is no mapping. */
  data: Record<string, unknown> | null
}

/** `shell` is the program that runs the commands of the definition. */
export function readDefinition(source: string, shell: string): ReadDefinition {
  // For faults after which no field can be read. The empty path means the text as a whole.
  const nothing = (fault: DefinitionFault, values?: FaultValues): ReadDefinition => ({
    definition: undefined,
    times: undefined,
    issues: [issueAt('', fault, values)],
    graph: [],
    data: null,
  })
  // Before the parser, which is thus never given a text beyond the limit.
  if (source.length > LONGEST_SOURCE) return nothing('tooLong')
  let document: ReturnType<typeof parseDocument>
  let data: unknown
  try {
    // Pretty errors would put the position and an excerpt of the source into the message. The line
    // is worked out below instead.
    document = parseDocument(source, { prettyErrors: false })
    const [error] = document.errors
    if (error) {
      const line = source.slice(0, error.pos[0]).split('\n').length
      return nothing('noYaml', { line: String(line), reason: error.message.replace(/\.$/, '') })
    }
    data = document.toJS()
    // "params: &a { x: *a }" parses without an error but gives an object that contains itself,
    // which could not be written as JSON later.
    if (endsNowhere(data)) return nothing('aliasInItself')
  } catch (error) {
    // Too many aliases, or too many levels.
    return nothing('unreadable', { reason: (error as Error).message })
  }
  if (!isPlainRecord(data)) return nothing('noDefinition')

  // A plain object would put ids of digits first.
  const items = document.get('nodes')
  // Empty where "nodes" is missing or no mapping, which nodes() reports as noSteps. Keys become
  // text, so a step called 1 has the id "1".
  const ids = isMap(items) ? items.items.map(({ key }) => String(isScalar(key) ? key.value : key)) : []
  const reader = new DefinitionReader(shell)
  const definition = reader.read(data, ids)
  // Only after read(), which replaces the reader's array and does not fill the old one.
  const { graph } = reader
  const issues = reader.issues.slice(0, MOST_ISSUES)
  // Looks at all issues, not at the shortened list, where one about the schedule could have been
  // cut off. A wrong timeout in a step leaves the times usable.
  const areTimesFaulty = reader.issues.some(({ path }) => /^(?:schedule|catchup)\b/.test(path))
  return {
    definition: issues.length === 0 ? definition : undefined,
    times: areTimesFaulty ? undefined : definition,
    issues,
    graph,
    data,
  }
}

/**
 * Good for one text only, as issues and graph build up in it. The methods that read a value note a
 * fault with add() and still return something of the right type, so a result means little until
 * the issues have been looked at.
 */
class DefinitionReader {
  readonly issues: WorkflowIssue[] = []
  /**
   * Empty until nodes() sets it, and still empty afterwards when there are too many steps.
   */
  graph: WorkflowGraphNode[] = []

  constructor(private readonly shell: string) {}

  /**
   * The fields are read in the order of the returned object, which is also the order of their
   * issues.
   */
  read(data: Record<string, unknown>, ids: string[]): WorkflowDefinition {
    this.refuseUnknownKeys(data, TOP_LEVEL_ORDER, '')
    // A missing version counts as 1. The comparison is strict, so the text "1" is refused.
    if ((data.version ?? 1) !== 1) this.add('version', 'unknownVersion')
    return {
      description: this.text(data.description, 'description') ?? '',
      schedule: this.schedule(data.schedule),
      catchup: this.word(data.catchup, CATCHUPS, 'catchup') ?? 'latest',
      shellEnv: this.word(data.shell_env, SHELL_ENVIRONMENTS, 'shell_env') ?? 'interactive',
      retentionMs: this.duration(data.retention ?? DEFAULT_RETENTION, 'retention'),
      params: this.names(data.params, 'params'),
      nodes: this.nodes(data, ids),
    }
  }

  /**
   * Takes a cron text or a mapping with "cron". The path follows the form that was used, so the
   * issue points at what is written there. Null means that the workflow has no schedule.
   */
  private schedule(value: unknown): string | null {
    const inMapping = isPlainRecord(value)
    if (inMapping) this.refuseUnknownKeys(value, ['cron'], 'schedule')
    const path = inMapping ? 'schedule.cron' : 'schedule'
    const cron = this.text(inMapping ? value.cron : value, path)?.trim()
    // A blank text is no fault but the same as no schedule.
    if (!cron) return null
    const fault = faultInCron(cron)
    if (fault) this.add(path, ...fault)
    // A faulty cron is returned too. Its issue keeps readDefinition from handing out the
    // definition or the times.
    return cron
  }

  private nodes(data: Record<string, unknown>, ids: string[]): DefinedNode[] {
    if (ids.length === 0) this.add('nodes', 'noSteps')
    if (ids.length > MOST_STEPS) {
      this.add('nodes', 'tooManySteps', { most: String(MOST_STEPS) })
      // Before the graph is built, so neither the search for circles nor the checks of steps run
      // on an oversized definition.
      return []
    }
    const values = fieldsOf(data.nodes)
    // Needs are collected for all steps first, since a step may need one that is written further
    // down.
    const needs = new Map(ids.map(id => [id, needsOf(values[id])]))
    // Has to be set before node() runs, which looks up needed steps in it. Faulty steps get an
    // entry as well, so they can still be shown.
    this.graph = ids.map(id => {
      const node = isPlainRecord(values[id]) ? values[id] : {}
      return { id, kind: nodeKind(node), needs: needs.get(id)!, detail: describe(node) }
    })
    // One issue for a circle, at its first step: where a needs b and b needs a, only
    // "nodes.a.needs" is reported.
    for (const circle of circles(this.graph))
      this.add(`nodes.${circle[0]}.needs`, 'circle', { steps: circle.join(' → ') })
    const params = isPlainRecord(data.params) ? Object.keys(data.params) : []
    return ids.map(id => this.node(id, values[id], needs.get(id)!, params))
  }

  private node(id: string, value: unknown, needs: string[], params: string[]): DefinedNode {
    const path = `nodes.${id}`
    const node = fieldsOf(value)
    if (!isWorkflowName(id)) this.add(path, 'badStepName')
    if (!isPlainRecord(value)) this.add(path, 'noStep')
    this.refuseUnknownKeys(node, NODE_KEYS, path)
    for (const need of needs) {
      if (need === id) continue
      if (!this.graph.some(other => other.id === need))
        this.add(`${path}.needs`, 'unknownStep', { step: need })
    }
    if (node.workspace !== undefined && node.cwd !== undefined) this.add(`${path}.cwd`, 'twoFolders')

    // An empty "inputs:" is null and counts as not given. "inputs: {}" is given, and then the step
    // has no inputs at all.
    const inputs = node.inputs === undefined || node.inputs === null ? undefined : node.inputs
    const named = inputs && this.names(inputs, `${path}.inputs`)
    // What references in this step may name. Without an "inputs" mapping the needed steps are the
    // inputs: "needs: collect" allows inputs.collect. With one, only its keys are, and a needed
    // step has to be named through nodes.
    const known: KnownNames = {
      inputs: named ? Object.keys(named) : needs,
      params,
      nodes: [...upstreamIds(this.graph, id)],
    }
    for (const [name, input] of Object.entries(named ?? {})) {
      if (typeof input === 'object' && input !== null) this.add(`${path}.inputs.${name}`, 'nestedInput')
      // Inputs cannot refer to one another, so their own list of inputs is empty: inputs.y within
      // an input is reported as unknown, while params and nodes work.
      this.checkReferences(String(input), `${path}.inputs.${name}`, { ...known, inputs: [] })
    }
    return {
      id,
      needs,
      inputs: named,
      timeoutMs: this.timeout(node.timeout, `${path}.timeout`),
      retries: this.retries(node.retries, `${path}.retries`),
      workspace: this.text(node.workspace, `${path}.workspace`) || undefined,
      cwd: this.folder(node.cwd, `${path}.cwd`),
      ...this.task(node, path, known),
    }
  }

  /**
   * Looks for the keys, not their values: "agent:" with nothing behind it is still an agent step,
   * and agent() reports what it lacks. With several tasks the issue is noted and the one that
   * nodeKind picks is read on.
   */
  private task(node: Record<string, unknown>, path: string, known: KnownNames): NodeTask {
    const kinds = ['agent', 'shell', 'builtin'].filter(kind => kind in node)
    if (kinds.length === 0) this.add(path, 'noTask')
    if (kinds.length > 1) this.add(path, 'severalTasks', { kinds: kinds.join(', ') })
    const kind = nodeKind(node)
    if (node.with !== undefined && kind !== 'builtin') this.add(`${path}.with`, 'onlyForBuiltin')
    switch (kind) {
      case 'agent':
        return this.agent(node.agent, `${path}.agent`, known)
      case 'shell':
        // A step without a task can arrive here too. It already has the issue noTask, and the last
        // argument keeps noCommand from being added to it.
        return this.script(node.shell, `${path}.shell`, known, 'shell' in node)
      case 'builtin': {
        // An unknown builtin is reported and read on as quillfen.workspaces, so a "since" beside
        // it is refused as well.
        const builtin = this.word(node.builtin, BUILTINS, `${path}.builtin`) ?? 'quillfen.workspaces'
        const given = fieldsOf(node.with)
        this.refuseUnknownKeys(given, builtin === 'quillfen.agent_history' ? ['since'] : [], `${path}.with`)
        // Filled in for both kinds of builtin, though only the agent history accepts "since" in
        // the definition.
        const sinceMs = this.duration(given.since ?? DEFAULT_PERIOD, `${path}.with.since`)
        return { kind, builtin, sinceMs }
      }
    }
  }

  private agent(value: unknown, path: string, known: KnownNames): NodeTask {
    const agent = fieldsOf(value)
    if (!isPlainRecord(value)) this.add(path, 'noAgent')
    this.refuseUnknownKeys(agent, ['provider', 'permission', 'prompt', 'model'], path)
    const provider = this.word(agent.provider, WORKFLOW_AGENT_PROVIDERS, `${path}.provider`) ?? 'claude'
    const permission =
      this.word(agent.permission, WORKFLOW_AGENT_PERMISSIONS, `${path}.permission`) ?? 'read-only'
    // The permission falls back to read-only above, so a step with this provider has to ask for
    // "full" explicitly; leaving it out is reported too.
    if (provider === 'agy' && permission !== 'full')
      this.add(`${path}.permission`, 'unheldAntigravity', { permission })
    const prompt = this.text(agent.prompt, `${path}.prompt`) ?? ''
    // Not where the agent is no mapping, which has been reported already.
    if (isPlainRecord(value) && prompt.trim() === '') this.add(`${path}.prompt`, 'noInstructions')
    this.checkReferences(prompt, `${path}.prompt`, known)
    const model = this.text(agent.model, `${path}.model`) || undefined
    // The first character has to be a letter, digit or underscore, so that "--help" cannot be
    // taken for an option.
    if (model && !/^\w[\w.:/@[\]-]*$/.test(model)) this.add(`${path}.model`, 'badModel')
    return { kind: 'agent', provider, permission, prompt, model }
  }

  /**
   * Takes the command itself or a mapping with "run" and "interpreter".
   */
  private script(value: unknown, path: string, known: KnownNames, isGiven: boolean): NodeTask {
    const inMapping = isPlainRecord(value)
    if (inMapping) this.refuseUnknownKeys(value, ['run', 'interpreter'], path)
    const runPath = inMapping ? `${path}.run` : path
    const run = this.text(inMapping ? value.run : value, runPath) ?? ''
    const interpreter = inMapping
      ? this.text(value.interpreter, `${path}.interpreter`) || undefined
      : undefined
    if (isGiven && run.trim() === '') this.add(runPath, 'noCommand')
    // The interpreter is a single program without arguments: "node -e" is refused.
    if (interpreter && /\s/.test(interpreter)) this.add(`${path}.interpreter`, 'badInterpreter')
    this.checkReferences(run, runPath, known)
    // The same script can be valid under one shell and not under another, so the check depends on
    // the program that will run it.
    const program = interpreter ?? this.shell
    const language = scriptLanguage(program)
    // For a program of unknown language prepareScript places nothing, so all references in the
    // script come back as misplaced, with this reason.
    const fault = language ? MISPLACED[language] : 'unknownLanguage'
    // Only the check is of use here; the prepared text and its values are dropped.
    for (const { text } of prepareScript(run, program).misplaced)
      this.add(runPath, fault, { reference: text, program })
    return { kind: 'shell', run, interpreter }
  }

  /**
   * Checks the form and the name, not the part behind it: for inputs.collect.items[0] only
   * "collect" has to be known. "secrets.x" fits no form and is a badReference.
   */
  private checkReferences(text: string, path: string, known: KnownNames): void {
    for (const { reference, text: written } of findReferences(text)) {
      if (!reference) this.add(path, 'badReference', { reference: written, forms: REFERENCE_FORMS })
      else if (!known[reference.source].includes(reference.name))
        this.add(path, NOT_KNOWN[reference.source], { reference: written })
    }
  }

  private timeout(value: unknown, path: string): number {
    // An unreadable duration comes back as 0 and stays below the limit, so it causes one issue,
    // not two.
    const milliseconds = this.duration(value ?? DEFAULT_TIMEOUT, path)
    if (milliseconds > LONGEST_TIMEOUT_MS) this.add(path, 'tooSlow')
    return milliseconds
  }

  private retries(value: unknown, path: string): number {
    if (value === undefined || value === null) return 0
    if (isWholeNumber(value, 0, MOST_RETRIES)) return value
    this.add(path, 'badRetries', { most: String(MOST_RETRIES) })
    return 0
  }

  private folder(value: unknown, path: string): string | undefined {
    const folder = this.text(value, path) || undefined
    // Absolute, "~" or below "~/". A relative folder such as "here" is refused, and so is "~name".
    if (folder && !/^(?:\/|~(?:\/|$))/.test(folder)) this.add(path, 'badFolder')
    return folder
  }

  private duration(value: unknown, path: string): number {
    const milliseconds = readDuration(value)
    if (milliseconds === undefined) this.add(path, 'badDuration')
    // The 0 only fills the field; the issue keeps it from being used. A bare number such as 60 has
    // no unit and is refused.
    return milliseconds ?? 0
  }

  /**
   * Undefined both for a missing and for a wrong word, so callers add their default with "??";
   * only the wrong one is reported.
   */
  private word<Word extends string>(value: unknown, words: readonly Word[], path: string): Word | undefined {
    if (value === undefined || value === null) return undefined
    const found = words.find(word => word === value)
    if (!found) this.add(path, 'noneOf', { words: words.map(word => `"${word}"`).join(', ') })
    return found
  }

  /** A mapping whose keys can be used in references. */
  private names(value: unknown, path: string): Record<string, unknown> {
    if (value === undefined || value === null) return {}
    if (!isPlainRecord(value)) {
      this.add(path, 'noMapping')
      return {}
    }
    // The same characters that a reference accepts in a name. A key "a.b" could not be reached, as
    // params.a.b is read as the part b of a.
    for (const name of Object.keys(value)) if (!/^[\w-]+$/.test(name)) this.add(`${path}.${name}`, 'badName')
    return value
  }

  private text(value: unknown, path: string): string | undefined {
    if (value === undefined || value === null) return undefined
    // Numbers and booleans are taken as text, so "description: 2024" gives "2024". Lists and
    // mappings are refused.
    if (typeof value !== 'object') return String(value)
    this.add(path, 'noText')
    return undefined
  }

  private refuseUnknownKeys(record: Record<string, unknown>, keys: readonly string[], path: string): void {
    // The path is empty at the top level, where a dot in front of the key would be wrong.
    for (const key of Object.keys(record))
      if (!keys.includes(key)) this.add(path ? `${path}.${key}` : key, 'unknownKey', { key })
  }

  private add(path: string, fault: DefinitionFault, values?: FaultValues): void {
    this.issues.push(issueAt(path, fault, values))
  }
}

/** Nobody could be told what is in it. */
function endsNowhere(data: unknown): boolean {
  // JSON.stringify throws at an object that contains itself. Its result is not needed.
  try {
    JSON.stringify(data)
    return false
  } catch {
    return true
  }
}

/**
 * For each source of a reference, the names that one step may use.
 */
type KnownNames = Record<Reference['source'], string[]>

/**
 * In shells the trouble is a place that is evaluated once more, in Python and JavaScript one where
 * no value can stand.
 */
const MISPLACED: Record<ScriptLanguage, DefinitionFault> = {
  shell: 'evaluatedReference',
  fish: 'evaluatedReference',
  python: 'misplacedReference',
  node: 'misplacedReference',
}

const NOT_KNOWN: Record<Reference['source'], DefinitionFault> = {
  inputs: 'unknownInput',
  params: 'unknownParameter',
  nodes: 'unknownOutput',
}

const REFERENCE_FORMS = ['inputs.NAME', 'nodes.STEP.output', 'params.NAME']
  .map(name => `\${{ ${name} }}`)
  .join(', ')

/**
 * Accepts a single step or a list. All become text to match the ids, and duplicates go: [a, a]
 * gives one need.
 */
function needsOf(node: unknown): string[] {
  const needs = isPlainRecord(node) ? node.needs : undefined
  if (needs === undefined || needs === null) return []
  return [...new Set((Array.isArray(needs) ? needs : [needs]).map(String))]
}

/** One line on what the node does. */
function describe(node: Record<string, unknown>): string {
  const { agent, shell, builtin } = node
  switch (nodeKind(node)) {
    case 'agent':
      return firstLine(isPlainRecord(agent) ? agent.prompt : '')
    case 'builtin':
      return String(builtin)
    case 'shell': {
      // A command given as plain text is treated like a mapping with only "run".
      const { run, interpreter } = isPlainRecord(shell) ? shell : { run: shell, interpreter: undefined }
      return `${interpreter ? `${interpreter}: ` : ''}${firstLine(run)}`
    }
  }
}

function firstLine(text: unknown): string {
  const lines = typeof text === 'string' ? text.split('\n') : []
  const line = lines.map(line => line.trim()).find(line => line !== '') ?? ''
  // The ellipsis is part of the limit: a line of 201 characters keeps 199 and ends up with 200.
  return line.length > LONGEST_DETAIL ? `${line.slice(0, LONGEST_DETAIL - 1)}…` : line
}
