/*
 * Checks the functions that edit a workflow definition as text, mostly by reading the result back
 * as a form. Two property tests put random edits on one irregular document: the first compares the
 * forms before and after, the second the lines that an edit should not touch. The others pin exact
 * results for placement, indentation, comments, renames, removals, errors and aliases. Edits take
 * a text and return a text, so they can be chained.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { agentTaskSource, firstLineTitle, suggestWorkflowName } from './agent-task'
import { dependencyCandidates, readWorkflow, upstreamOf } from './definition-form'
import { NEW_WORKFLOW_TEMPLATE } from './definition-text'
import {
  addNode,
  removeNode,
  renameNode,
  setNodeField,
  setNodeKind,
  setNodeNeeds,
  setWorkflowField,
} from './edit-definition'

/**
 * Irregular on purpose: odd spacing, comments in many places, a number as a key, folded text and a
 * node written in flow style. The helpers below depend on its layout, with the description in the
 * third line and the nodes four spaces in.
 */
const COMMENTED = `# What we do at night
version: 1   # the only one
description:   "Sums up" # short

# Off while we are away:
#schedule: "0 9 * * *"
catchup: none
params:
    page: {size: 10,   deep: [ 1,2 ]}
nodes:
    # Where it comes from
    collect:      # fast
        timeout: 30m   # the mirror is slow
        shell: |     # keep it short
            echo 1

            echo "two" # not a comment

        # only once
        retries: 0

    10:
        needs:
            - collect   # its output
            -   "other"
        agent:
            provider: codex   # cheap
            # The wording is agreed.
            prompt: >-
                Folded
                text
            extra: ~
        cwd: /srv
        with: {since:   7d, more: [1]}
    flow: { needs: [collect, "10"], agent: {prompt: "say", model: m}, other: x }
    other:
        # for the report
        builtin: quillfen.agent_history
# the end
`

/**
 * Texts that YAML could take for something else when they stand without quotes: `0x1F` could come
 * back as 31, and `# a` would be a comment. The random ones draw on characters that matter to its
 * syntax.
 */
const text = fc.oneof(
  fc.constantFrom('', '12', '0x1F', '1e3', 'null', '~', 'true', '- a', 'a: b', '# a', 'a #b', '2026-01-01'),
  fc.string({ unit: fc.constantFrom(...'ab \n\t:#"\'|-{,é\\') }),
)
const id = fc.constantFrom('collect', '10', 'flow', 'other')
/**
 * `1e3` and `null` name no node of the document; they show that a need stays the text it was.
 */
const change = fc.oneof(
  fc.record({ field: fc.constantFrom('description', 'schedule'), value: text }),
  fc.record({
    id,
    nodeField: fc.constantFrom('prompt', 'model', 'run', 'interpreter', 'timeout', 'since', 'workspace'),
    value: text,
  }),
  fc.record({ id, kind: fc.constantFrom('agent', 'shell', 'builtin') }),
  fc.record({ id, needs: fc.uniqueArray(fc.constantFrom('collect', '10', '1e3', 'null')) }),
)
type Change = typeof change extends fc.Arbitrary<infer Value> ? Value : never

/**
 * The changes have no tag, so the key that is present tells them apart.
 */
function apply(source: string, made: Change): string {
  if ('field' in made) return setWorkflowField(source, made.field, made.value)
  if ('nodeField' in made) return setNodeField(source, made.id, made.nodeField, made.value)
  if ('kind' in made) return setNodeKind(source, made.id, made.kind)
  return setNodeNeeds(source, made.id, made.needs)
}

test('random changes read back as they were made, and change nothing else', () => {
  const changes = fc.array(change, { minLength: 1, maxLength: 6 })
  const property = fc.property(changes, made => {
    let source = COMMENTED
    // Edits build on each other, so each also has to cope with what earlier ones wrote.
    for (const next of made) {
      const before = readWorkflow(source)!
      source = apply(source, next)
      const after = readWorkflow(source)!
      if ('field' in next) {
        // A schedule that is set to an empty text reads back as null, an empty description as an
        // empty text.
        expect(after).toEqual({
          ...before,
          [next.field]: next.value || (next.field === 'schedule' ? null : ''),
        })
        continue
      }
      const place = before.nodes.findIndex(node => node.id === next.id)
      const [old, changed] = [before.nodes[place]!, after.nodes[place]!]
      // The changed node is taken from the result itself, so this compares all the other nodes,
      // their order and the top-level fields. The node's own content is checked next.
      expect(after).toEqual({ ...before, nodes: before.nodes.with(place, changed) })
      // New needs must leave the rest of the node equal. For a kind or a field only the listed
      // properties are compared.
      if ('needs' in next) expect(changed).toEqual({ ...old, needs: next.needs })
      else if ('kind' in next) expect(changed).toMatchObject({ kind: next.kind, needs: old.needs })
      else
        expect(changed).toMatchObject({
          [next.nodeField]: next.value,
          needs: old.needs,
          retries: old.retries,
        })
    }
  })
  fc.assert(property, { numRuns: 100 })
})

/** The lines of a node's key with all that is further in. */
function linesOf(lines: readonly string[], node: string, keys: readonly string[]): number[] {
  // Blank lines count as infinitely far in, so that they do not end the block they stand in.
  const indentOf = (line: string) => (line.trim() ? line.search(/\S/) : Number.POSITIVE_INFINITY)
  // `depth` is the indent of the wanted key whose block is being read, and infinite outside of
  // one. For `shell` of `collect` it becomes 8, the echo lines at 12 belong to the block, and the
  // comment "only once" at 8 ends it.
  let [isInNode, depth] = [false, Number.POSITIVE_INFINITY]
  return lines.flatMap((line, index) => {
    const indent = indentOf(line)
    if (indent <= 4) isInNode = line.trim().startsWith(`${node}:`)
    if (indent <= depth) {
      const isWanted = isInNode && keys.some(key => line.trim().startsWith(`${key}:`))
      depth = isWanted ? indent : Number.POSITIVE_INFINITY
      // A node in flow style has all its keys in one line, so that line counts for any of them.
      return isWanted || (isInNode && line.includes('{ needs')) ? [index] : []
    }
    return depth < Number.POSITIVE_INFINITY && indent < Number.POSITIVE_INFINITY ? [index] : []
  })
}

/**
 * The keys in the text that setting a form field may rewrite. `run` and `interpreter` share
 * `shell`, and `workspace` also touches `cwd`, since a step has only one of the two.
 */
const KEYS = {
  prompt: ['prompt'],
  model: ['model'],
  run: ['shell'],
  interpreter: ['shell'],
  timeout: ['timeout'],
  since: ['with'],
  workspace: ['workspace', 'cwd'],
}

test('a change leaves the lines of all other keys as they are', () => {
  const property = fc.property(change, made => {
    const lines = COMMENTED.split('\n')
    const keys =
      'field' in made
        ? []
        : 'nodeField' in made
          ? KEYS[made.nodeField]
          : 'kind' in made
            ? ['agent', 'shell', 'builtin', 'with']
            : ['needs']
    // The description has index 2. The schedule stands there only as a comment, so adding one may
    // touch no line at all, hence -1.
    const touched = 'field' in made ? [made.field === 'description' ? 2 : -1] : linesOf(lines, made.id, keys)
    const result = apply(COMMENTED, made).split('\n')
    let from = 0
    for (const [index, line] of lines.entries()) {
      if (touched.includes(index) || !line.trim()) continue
      // Searching on from the last match demands that the lines keep their order and that equal
      // lines are found separately, while new lines may come between. A lost line gives -1, which
      // is below `from`.
      const place = result.indexOf(line, from)
      expect(place, `line ${index}: ${line}\n${result.join('\n')}`).toBeGreaterThanOrEqual(from)
      from = place + 1
    }
  })
  fc.assert(property, { numRuns: 100 })
})

const nodesOf = (source: string) => readWorkflow(source)!.nodes

test('new top-level keys stand in their order, the schedule in quotes', () => {
  const source = 'version: 1\nnodes:\n  a:\n    shell: x'
  const described = setWorkflowField(source, 'description', 'Two\nlines')
  // The block is written with `|-` because the text has no line break at its end.
  expect(setWorkflowField(described, 'schedule', '0 9 * * *')).toBe(
    'version: 1\ndescription: |-\n  Two\n  lines\nschedule: "0 9 * * *"\nnodes:\n  a:\n    shell: x',
  )
})

test('an added node follows the one that it runs after', () => {
  const first = addNode('', 'builtin', null)
  const second = addNode(first.source, 'agent', first.id)
  const third = addNode(second.source, 'agent', null)
  // A builtin node is called `data`, and a name that is taken gets a number.
  expect([first.id, second.id, third.id]).toEqual(['data', 'agent', 'agent-2'])
  expect(nodesOf(third.source).map(({ needs }) => needs)).toEqual([[], ['data'], []])
  expect(second.source).toContain('  agent:\n    needs: data\n    agent:\n      provider: claude\n')
})

test('new lines stand as far in as the others do', () => {
  const source = 'nodes:\n    a:\n        shell: |\n            one\n            two\n'
  // The old lines stay as they are, and one more follows with the same twelve spaces.
  expect(setNodeField(source, 'a', 'run', 'one\ntwo\nthree\n')).toBe(`${source}            three\n`)
  expect(addNode(source, 'agent', null).source).toContain(
    '\n    agent:\n        agent:\n            provider: claude\n',
  )
})

// The columns are the source, what comes before the new node, what comes after, and a comment kept
// behind `nodes:`. An empty `{}` must become a block, and the node has to stand ahead of the end
// marker `...`.
test.each([
  ['', ''],
  ['# mine', '# mine\n'],
  ['---\nversion: 1\n...\n', '---\nversion: 1\n', '...\n'],
  ['nodes: {} # steps\nparams: {}\n', '', 'params: {}\n', ' # steps'],
  ['nodes:\n  # none left\n', '', '# none left\n'],
])('a first node goes into %j', (source, before, after = '', comment = '') => {
  expect(addNode(source, 'shell', null).source).toBe(
    `${before}nodes:${comment}\n  shell:\n    shell: echo hello\n${after}`,
  )
})

test('renaming a node renames whatever speaks of it', () => {
  const renamed = renameNode(NEW_WORKFLOW_TEMPLATE, 'collect', 'fetch')
  expect(renamed).toBe(
    NEW_WORKFLOW_TEMPLATE.replace('  collect:', '  fetch:')
      .replace('needs: collect', 'needs: fetch')
      .replace('inputs.collect', 'inputs.fetch'),
  )
  expect(() => renameNode(renamed, 'fetch', 'summarize')).toThrow('A node named summarize already exists.')

  // Holds real references next to names that merely contain one, such as `mynodes.` or a longer
  // id.
  const script = (id: string) =>
    `\${{ nodes.${id}.output }} nodes.${id}} mynodes.${id}.a nodes.${id}er nodes.${id}-all nodes.${id}`
  const referring = setNodeField(NEW_WORKFLOW_TEMPLATE, 'summarize', 'prompt', script('collect'))
  // `$&` would insert the match if the new name were used as a replacement pattern. The expected
  // text starts with every place renamed, then puts back the three where `collect` is part of
  // something longer.
  expect(nodesOf(renameNode(referring, 'collect', 'c$&'))[1]!.prompt).toBe(
    script('c$&')
      .replace('mynodes.c$&', 'mynodes.collect')
      .replace('c$&er', 'collecter')
      .replace('c$&-all', 'collect-all'),
  )
})

test('removing a node frees those that needed it', () => {
  let source = addNode(
    addNode(addNode('', 'shell', null).source, 'builtin', null).source,
    'agent',
    'data',
  ).source
  source = setNodeNeeds(source, 'agent', ['data', 'shell'])
  // `agent` waits for `data`, so the reverse would make a circle.
  expect(dependencyCandidates(readWorkflow(source)!, 'data')).toEqual(['shell'])
  expect(upstreamOf(readWorkflow(source)!, 'agent')).toEqual(['shell', 'data'])
  source = removeNode(source, 'data')
  // A single need that is left is written as a plain text, and without any the key goes too.
  expect(source).toContain('needs: shell\n')
  expect(removeNode(source, 'shell')).not.toContain('needs')
})

test('nothing is edited in a text with an error, or in a node that is not there', () => {
  expect(readWorkflow('a: [')).toBeNull()
  expect(() => setWorkflowField('a: [', 'description', 'x')).toThrow(/line 1/)
  expect(() => setNodeField('nodes: {}', 'a', 'run', 'x')).toThrow('Unknown node a.')
  // Valid YAML, but a key written with `?` is refused instead of being rewritten.
  expect(() => setNodeField('nodes:\n  ? a\n  : shell: x\n', 'a', 'run', 'y')).toThrow(
    'only be changed as text',
  )
})

/**
 * `b` borrows the agent of `a`, `d` the script of `c`, and `e` is the whole of `d`, which has an
 * alias inside.
 */
const ALIASED = `nodes:
  a:
    agent: &x
      prompt: |
        Look
        around
  b:
    agent: *x # as well
  c: { shell: &y echo c }
  d: &z
    shell: *y
  e: *z
`

// Removing `a` also removes the anchor that `b` refers to, so `b` needs the content itself to read
// as before.
test.each<[id: string, edit: (source: string) => string]>([
  ['a', source => setNodeField(source, 'a', 'prompt', 'new')],
  ['b', source => setNodeField(source, 'b', 'prompt', 'new')],
  ['b', source => setNodeField(source, 'b', 'model', 'm')],
  ['c', source => setNodeField(source, 'c', 'run', 'new')],
  ['d', source => setNodeField(source, 'd', 'run', 'new')],
  ['e', source => setNodeNeeds(source, 'e', ['a'])],
  ['a', source => setNodeKind(source, 'a', 'shell')],
  ['a', source => removeNode(source, 'a')],
  ['d', source => removeNode(source, 'd')],
])('a change of %s leaves the nodes that share something with it as they are', (id, edit) => {
  const others = (source: string) => nodesOf(source).filter(node => node.id !== id)
  const changed = edit(ALIASED)
  expect(others(changed)).toEqual(others(ALIASED))
  // Without this, an edit that did nothing would pass.
  expect(nodesOf(changed)).not.toEqual(nodesOf(ALIASED))
})

test('one sentence makes a workflow', () => {
  const prompt = '\n Summarize my open pull requests, every morning!\nBe brief.'
  const source = agentTaskSource({
    description: firstLineTitle(prompt),
    schedule: '0 9 * * *',
    provider: 'codex',
    permission: 'read-only',
    prompt,
    model: '',
  })
  // The blank start of the prompt is trimmed, the empty model leaves no key, and the node ends up
  // as `task`.
  expect(source).toBe(`version: 1
description: Summarize my open pull requests, every morning!
schedule: "0 9 * * *"
nodes:
  task:
    agent:
      provider: codex
      permission: read-only
      prompt: |-
        Summarize my open pull requests, every morning!
        Be brief.
`)
  expect(suggestWorkflowName(prompt)).toBe('summarize-my-open-pull')
  // Korean letters make no words here, and "ab" is too short, so both get the fallback.
  expect(['', '열린 요청', 'ab', 'ab c'].map(suggestWorkflowName)).toEqual([
    'agent-task',
    'agent-task',
    'agent-task',
    'ab-c',
  ])
  expect(firstLineTitle('a'.repeat(80))).toHaveLength(80)
  expect(firstLineTitle('a'.repeat(81))).toBe(`${'a'.repeat(79)}…`)
})
