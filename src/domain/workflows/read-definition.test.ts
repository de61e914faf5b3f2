/*
 * Checks readDefinition through its results alone, with a shell path given and no workflow run.
 * One test pins the defaults and the graph of the template. The other goes through a table of
 * sources with one fault each and expects one issue that points at the listed path.
 */
import { expect, test } from 'vitest'
import { NEW_WORKFLOW_TEMPLATE } from './definition-text'
import { readDefinition } from './read-definition'

const issuesOf = (source: string) =>
  readDefinition(source, '/bin/bash').issues.map(({ path, message }) => `${path}: ${message}`)

test('the template of a new workflow is valid', () => {
  const { definition, graph } = readDefinition(NEW_WORKFLOW_TEMPLATE, '/bin/zsh')
  // Fails also where the template has an issue, as the definition is undefined then.
  expect(definition).toMatchObject({ schedule: null, catchup: 'latest', shellEnv: 'interactive', params: {} })
  // The needs are joined by commas, so a step without needs ends in a blank: "collect shell ".
  expect(graph.map(({ id, kind, needs }) => `${id} ${kind} ${needs}`)).toEqual([
    'collect shell ',
    'summarize agent collect',
  ])
})

/** Each line of a definition with one fault, and where the issue has to point. */
const faults: [source: string, path: string][] = [
  ['nodes: [', ''],
  ['- a', ''],
  ['nodes: {}', 'nodes'],
  ['when: now', 'when'],
  ['version: 2', 'version'],
  ['schedule: "0 0 30 2 *"', 'schedule'],
  ['schedule: { cron: "@daily" }', 'schedule.cron'],
  ['catchup: always', 'catchup'],
  ['params: &a { x: *a }', ''],
  ['retention: 14', 'retention'],
  ['params: [a]', 'params'],
  ['nodes: { a b: { shell: x } }', 'nodes.a b'],
  ['nodes: { a: { timeout: 5m } }', 'nodes.a'],
  ['nodes: { a: { shell: x, agent: { prompt: x } } }', 'nodes.a'],
  ['nodes: { a: { shell: x, timeout: 60 } }', 'nodes.a.timeout'],
  ['nodes: { a: { shell: x, retries: -1 } }', 'nodes.a.retries'],
  ['nodes: { a: { shell: x, needs: [b] } }', 'nodes.a.needs'],
  ['nodes: { a: { shell: x, needs: b }, b: { shell: x, needs: a } }', 'nodes.a.needs'],
  ['nodes: { a: { shell: x, cwd: here } }', 'nodes.a.cwd'],
  ['nodes: { a: { shell: x, cwd: /tmp, workspace: W } }', 'nodes.a.cwd'],
  ['nodes: { a: { shell: { run: x, interpreter: node -e } } }', 'nodes.a.shell.interpreter'],
  ['nodes: { a: { builtin: quillfen.agent_history, with: { since: ever } } }', 'nodes.a.with.since'],
  ['nodes: { a: { builtin: other } }', 'nodes.a.builtin'],
  ['nodes: { a: { agent: { prompt: "" } } }', 'nodes.a.agent.prompt'],
  ['nodes: { a: { agent: { prompt: x, model: --help } } }', 'nodes.a.agent.model'],
  ['nodes: { a: { agent: { prompt: x, provider: agy } } }', 'nodes.a.agent.permission'],
  [`nodes: { a: { shell: x }, b: { shell: "echo \${{ nodes.a.output }}" } }`, 'nodes.b.shell'],
  [`nodes: { a: { shell: "echo \${{ params.x }}" } }`, 'nodes.a.shell'],
  [`nodes: { a: { agent: { prompt: "\${{ secrets.x }}" } } }`, 'nodes.a.agent.prompt'],
  [`params: { x: 1 }\nnodes: { a: { shell: "eval \${{ params.x }}" } }`, 'nodes.a.shell'],
]

test.each(faults)('%s', (source, path) => {
  // A source without nodes gets a valid step, or the missing steps would add an issue of their
  // own: "when: now" is read with "nodes: { a: { shell: x } }" below it.
  const whole = /^(nodes|- )|\nnodes/.test(source) ? source : `${source}\nnodes: { a: { shell: x } }`
  // A value that the sentence lacks would be "undefined" in it.
  expect(issuesOf(whole)).toEqual([expect.stringMatching(/: (?!.*undefined).+\.$/s)])
  // The colon closes the path, so an issue at "nodes.a.timeout" does not pass for "nodes.a".
  expect(issuesOf(whole)[0]!.startsWith(`${path}: `)).toBe(true)
})
