/*
 * Makes changes to the YAML text of a workflow and gives back new text, keeping no state between
 * calls. A change runs through edit, which wraps the source in a YamlText, hands it to a callback
 * and returns the resulting source. Removing or renaming a node takes several such edits, each
 * working on the text that the one before returned, while ids and needs come from readWorkflow on
 * the text as it was at the start. Setters for a node look it up with nodeMap first, so an unknown
 * id throws before anything is written.
 */
import { Document, Scalar } from 'yaml'
import { readWorkflow, type WorkflowNodeForm } from './definition-form'
import { TOP_LEVEL_ORDER } from './definition-text'
import type { WorkflowNodeKind } from './workflow-records'
import { YamlText } from './yaml-text'

/**
 * Thrown by renameNode before its first edit when the new id is taken; the id is kept in node for
 * callers that build their own message.
 */
export class NodeExistsError extends Error {
  override name = 'NodeExistsError'

  constructor(readonly node: string) {
    super(`A node named ${node} already exists.`)
  }
}

/** Each edit gives the whole new text, in which only the keys that it is about are written anew. */
function edit(source: string, change: (definition: YamlText) => void): string {
  const definition = new YamlText(source)
  change(definition)
  return definition.source
}

export type WorkflowField = 'description' | 'schedule' | 'catchup' | 'shell_env'

/** Nothing, or an empty text, removes the field. */
export function setWorkflowField(source: string, field: WorkflowField, value: string | null): string {
  const place = TOP_LEVEL_ORDER.indexOf(field)
  return edit(source, definition => {
    if (value) {
      // True for known keys that rank behind this field in TOP_LEVEL_ORDER; a key missing from
      // that list gives false.
      const hasToFollow = (key: string) => TOP_LEVEL_ORDER.some((known, at) => known === key && at > place)
      definition.set([field], field === 'schedule' ? quoted(value) : stringNode(value), hasToFollow)
    } else definition.delete([field])
  })
}

export type WorkflowNodeField = keyof Pick<
  WorkflowNodeForm,
  | 'provider'
  | 'permission'
  | 'prompt'
  | 'model'
  | 'run'
  | 'interpreter'
  | 'builtin'
  | 'since'
  | 'timeout'
  | 'retries'
  | 'workspace'
>

export function setNodeField(
  source: string,
  id: string,
  field: WorkflowNodeField,
  value: string | number,
): string {
  return edit(source, definition => {
    const node = nodeMap(definition, id)
    const set = (path: string[], written: unknown = typeof value === 'string' ? stringNode(value) : value) =>
      definition.set(['nodes', id, ...path], written)
    const remove = (...path: string[]) => definition.delete(['nodes', id, ...path])
    // Goes by truthiness, so 0 removes a field just as an empty text does: retries set to 0 leaves
    // no retries key.
    const setOrRemove = (...path: string[]) => (value ? set(path) : remove(...path))
    // A shell is either a bare script or a map with run and perhaps interpreter; the cases below
    // have to handle both.
    const shell = node.get('shell')

    switch (field) {
      case 'provider':
      case 'permission':
      case 'prompt':
        return set(['agent', field])
      case 'model':
        return setOrRemove('agent', 'model')
      case 'run':
        return set(shell instanceof Map ? ['shell', 'run'] : ['shell'])
      case 'interpreter': {
        const run = String((shell instanceof Map ? shell.get('run') : shell) ?? '')
        // With a map in place only the one key is written, and the rest of the map stays.
        if (value && shell instanceof Map) return set(['shell', 'interpreter'])
        // Otherwise the shape changes. The bare script "echo hello" given "bash" becomes a map
        // with run "echo hello" and interpreter "bash"; an empty value turns a map back into its
        // bare script.
        return set(
          ['shell'],
          value
            ? new Map(Object.entries({ run: stringNode(run), interpreter: stringNode(String(value)) }))
            : stringNode(run),
        )
      }
      case 'builtin':
        set(['builtin'])
        // Only this builtin keeps its with; choosing another one drops the arguments.
        return value === 'quillfen.agent_history' ? undefined : remove('with')
      case 'since': {
        setOrRemove('with', 'since')
        // Looked up again because node was read before the edit above. If since was the last
        // argument, the empty with goes too.
        const rest = nodeMap(definition, id).get('with')
        return rest instanceof Map && rest.size === 0 ? remove('with') : undefined
      }
      case 'workspace':
        // A workspace replaces cwd, but clearing the workspace leaves cwd alone.
        if (value) remove('cwd')
        return setOrRemove('workspace')
      case 'timeout':
      case 'retries':
        return setOrRemove(field)
    }
  })
}

const KIND_KEYS = ['agent', 'shell', 'builtin'] as const

/** Begins the node's own part anew; what all kinds have stays. */
export function setNodeKind(source: string, id: string, kind: WorkflowNodeKind): string {
  return edit(source, definition => {
    // Called only for its error, as the sets below would otherwise run for an id that does not
    // exist.
    nodeMap(definition, id)
    // The new one comes first, so that comments have a node to stand in.
    for (const [key, value] of defaultBody(kind)) definition.set(['nodes', id, key], value)
    // No kind is called "with", so that key goes whatever the kind. For "shell" this deletes
    // agent, builtin and with.
    for (const key of [...KIND_KEYS, 'with']) if (key !== kind) definition.delete(['nodes', id, key])
  })
}

export function setNodeNeeds(source: string, id: string, needs: readonly string[]): string {
  return edit(source, definition => {
    nodeMap(definition, id)
    if (needs.length === 0) definition.delete(['nodes', id, 'needs'])
    else definition.set(['nodes', id, 'needs'], needsValue(needs), () => true)
  })
}

export function addNode(
  source: string,
  kind: WorkflowNodeKind,
  after: string | null,
): { source: string; id: string } {
  const taken = readWorkflow(source)?.nodes.map(node => node.id) ?? []
  const base = kind === 'builtin' ? 'data' : kind
  let id: string = base
  // Counts from 2 until an id is free: with "agent" and "agent-2" taken, the next is "agent-3".
  for (let number = 2; taken.includes(id); number++) id = `${base}-${number}`

  // An id in after that is not in the workflow is ignored, so the new node starts without needs.
  const needs = after !== null && taken.includes(after) ? [['needs', after] as const] : []
  const body = new Map<string, unknown>([...needs, ...defaultBody(kind)])
  const added = edit(source, definition => {
    const root = definition.value()
    const hasNodes = root instanceof Map && root.get('nodes') instanceof Map
    // Where nodes is missing or holds no map, the whole key is written with this node as its only
    // entry.
    if (hasNodes) definition.set(['nodes', id], body)
    else definition.set(['nodes'], new Map([[id, body]]))
  })
  return { source: added, id }
}

/** References to its output stay in prompts and scripts. */
export function removeNode(source: string, id: string): string {
  const others = readWorkflow(source)?.nodes.filter(node => node.id !== id) ?? []
  const removed = edit(source, definition => definition.delete(['nodes', id]))
  return others
    .filter(({ needs }) => needs.includes(id))
    .reduce(
      (text, node) =>
        setNodeNeeds(
          text,
          node.id,
          node.needs.filter(need => need !== id),
        ),
      removed,
    )
}

/** Also wherever other nodes speak of it. */
export function renameNode(source: string, from: string, to: string): string {
  // Has to come before the check for taken ids, which would find the node itself.
  if (from === to) return source
  const nodes = readWorkflow(source)?.nodes ?? []
  if (nodes.some(({ id }) => id === to)) throw new NodeExistsError(to)
  let text = edit(source, definition => {
    nodeMap(definition, from)
    definition.rename(['nodes', from], to)
  })
  for (const { id: formerId, needs } of nodes) {
    // The text already has the new id, whereas nodes still lists the former one.
    const id = formerId === from ? to : formerId
    if (needs.includes(from)) {
      text = setNodeNeeds(
        text,
        id,
        needs.map(need => (need === from ? to : need)),
      )
    }
    text = edit(text, definition => renameReferences(definition, id, needs.includes(from), from, to))
  }
  return text
}

function renameReferences(definition: YamlText, id: string, isNeeded: boolean, from: string, to: string) {
  const node = findNode(definition, id)
  const inputs = node?.get('inputs')
  const rewrite = (path: string[], words: string[]) => {
    const value = path.reduce<unknown>((at, key) => (at instanceof Map ? at.get(key) : undefined), node)
    if (typeof value !== 'string') return
    const renamed = words.reduce((text, word) => renameReference(text, word, from, to), value)
    // Written only on a real change, so texts without a reference are left as they stand.
    if (renamed !== value) definition.set(['nodes', id, ...path], stringNode(renamed))
  }

  if (inputs instanceof Map) for (const name of inputs.keys()) rewrite(['inputs', String(name)], ['nodes'])
  // Without inputs of its own, a node knows those before it by their ids.
  const words = isNeeded && !(inputs instanceof Map) ? ['nodes', 'inputs'] : ['nodes']
  // Both shapes of shell are tried; rewrite skips a path that does not lead to a string.
  for (const path of [['agent', 'prompt'], ['shell'], ['shell', 'run']]) rewrite(path, words)
}

function renameReference(text: string, word: string, from: string, to: string): string {
  // The id must end where the match does. Renaming "data" changes "nodes.data.output" but neither
  // "nodes.data-2.output" nor "mynodes.data".
  const reference = new RegExp(`(?<![A-Za-z0-9_])(${word}\\.)${escapePattern(from)}(?=[.[\\s}]|$)`, 'g')
  // A function, since a replacement string would give "$" in the new id a special meaning.
  return text.replace(reference, (_, start: string) => start + to)
}

function escapePattern(text: string): string {
  return text.replace(/[^\w]/g, '\\$&')
}

function nodeMap(definition: YamlText, id: string): Map<unknown, unknown> {
  const node = findNode(definition, id)
  if (!node) throw new Error(`Unknown node ${id}.`)
  return node
}

function findNode(definition: YamlText, id: string): Map<unknown, unknown> | undefined {
  const root = definition.value()
  const nodes = root instanceof Map ? root.get('nodes') : undefined
  // Keys are compared as text because YAML reads an unquoted key such as 1 as a number.
  const node = nodes instanceof Map && [...nodes].find(([key]) => String(key) === id)?.[1]
  return node instanceof Map ? node : undefined
}

function defaultBody(kind: WorkflowNodeKind): [string, unknown][] {
  switch (kind) {
    case 'agent':
      return [['agent', new Map(Object.entries({ provider: 'claude', permission: 'read-only', prompt: '' }))]]
    case 'shell':
      return [['shell', 'echo hello']]
    case 'builtin':
      return [['builtin', 'quillfen.workspaces']]
  }
}

/** Several lines stand as they are. A block of empty ones would take in what follows. */
function stringNode(text: string): unknown {
  return text.includes('\n') && !text.trim() ? quoted(text) : text
}

function quoted(text: string): Scalar {
  return Object.assign(new Scalar(text), { type: Scalar.QUOTE_DOUBLE })
}

/** One need is a text, several stand in a line. */
function needsValue(needs: readonly string[]): unknown {
  return needs.length === 1 ? needs[0] : new Document().createNode(needs, { flow: true })
}
