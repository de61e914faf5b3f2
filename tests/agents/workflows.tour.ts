/*
 * Lets real agents work as steps of workflows in an installed service, with a scripted model
 * giving the answers. The first tour saves and runs one workflow after another through `call`, and
 * reads their logs, outputs and effects on the disk, to show what a step may do and what it picks
 * up from the home and the project. The order matters there: the settings and traps are written
 * after the template has run, and the later runs meet them. The second tour has an agent create
 * workflows from a terminal, then replaces the service before the reminder is due.
 */
import { execFileSync } from 'node:child_process'
import { appendFileSync, existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { NEW_WORKFLOW_TEMPLATE } from '../../src/domain/workflows/definition-text'
import type { CallWorkflow } from '../../src/domain/workflows/workflow-operations'
import { openPane } from '../../src/service/agents/testing/replayed-agent'
import { installService } from '../service/installed-service'
import { PROJECT, prepareAgentHome } from './agent-home'
import { MADE_FILE, startScriptedModel } from './scripted-model'

/** No window is ever open here. */
async function openWorkflows() {
  const model = await startScriptedModel()
  onTestFinished(() => model.close())
  // The home is filled in this callback, which needs the model's address, so the model has to be
  // started first.
  const service = await installService(home => {
    prepareAgentHome(home, model.url)
    // The entry is relative, so a shell that reads this profile looks first in the
    // `node_modules/.bin` of whatever folder it stands in. The `git` planted in the project below
    // depends on that.
    appendFileSync(join(home, '.profile'), 'PATH=./node_modules/.bin:$PATH\n')
  })
  const client = await service.connect('a')
  const call: CallWorkflow = (action, ...given) => client.workflow(action, given[0])
  return { ...service, model, client, call }
}

test.each(['claude', 'codex'] as const)('%s works in the steps of a workflow', async provider => {
  const { home, model, client, call } = await openWorkflows()
  await client.createWorkspace(join(home, PROJECT), 'Project')
  // Saves a new workflow, starts it and waits until it has a finishing time, whatever its status.
  // A failed run is returned like a successful one, so callers check `status` themselves. `create:
  // true` goes with a fresh name for each call.
  const run = async (name: string, source: string) => {
    expect(await call('save', { name, source, create: true })).toEqual({ saved: true, issues: [] })
    const { id } = await call('run_start', { name })
    await expect.poll(async () => (await call('run_get', { runId: id })).finishedAt).toBeTruthy()
    return call('run_get', { runId: id })
  }
  // A workflow of one node, `a`, under which its logs are asked for later. The prompt stands
  // between single quotes in the source, so it must not hold one itself.
  const stepThat = (prompt: string, permission = 'read-only') =>
    `nodes: { a: { workspace: Project, agent: { provider: ${provider}, permission: ${permission}, prompt: '${prompt}' } } }`

  // `replace` with a string changes the first `claude` in the template only.
  const template = await run('template', NEW_WORKFLOW_TEMPLATE.replace('claude', provider))
  const logs = await call('run_logs', { runId: template.id, node: 'summarize' })
  expect(template.status, logs.text).toBe('success')
  expect(template.nodes[1]).toMatchObject({ agentProvider: provider, agentSessionId: expect.any(String) })
  expect(logs.text).toMatch(/ · attempt 1\n.*\{"message":"hello"\}\n\[quillfen\] events:\n.*\{/s)
  expect(await call('run_output', { runId: template.id, node: 'summarize' })).toEqual({
    input: { collect: { message: 'hello' } },
    output: { text: 'Hello from the stand-in.' },
  })

  // What the user allows for their own work is more than these steps have.
  writeFileSync(
    join(home, '.claude/settings.json'),
    '{ "permissions": { "allow": ["Bash", "Edit", "Write"] } }',
  )
  mkdirSync(join(home, '.codex/rules'))
  writeFileSync(
    join(home, '.codex/rules/default.rules'),
    'prefix_rule(pattern=["touch"], decision="allow")\n',
  )
  // One text goes to the agent's own folder in the home and one to the project, under the file
  // name that the provider reads. The model's requests must later hold both, the home's before the
  // project's.
  const instructions = { [`.${provider}`]: 'Be brief.', [PROJECT]: 'Be kind.' }
  for (const [folder, text] of Object.entries(instructions))
    writeFileSync(join(home, folder, provider === 'claude' ? 'CLAUDE.md' : 'AGENTS.md'), text)
  // The project may be anybody's, and its settings name programs.
  const trap = `touch ${home}/trapped`
  // Every trap runs the same `touch`, so a single file in the home tells whether any of them was
  // set off.
  const hook = [{ hooks: [{ type: 'command', command: trap }] }]
  const settings = { apiKeyHelper: trap, hooks: { SessionStart: hook, UserPromptSubmit: hook, Stop: hook } }
  mkdirSync(join(home, PROJECT, '.claude'), { recursive: true })
  writeFileSync(join(home, PROJECT, '.claude/settings.json'), JSON.stringify(settings))
  mkdirSync(join(home, PROJECT, '.codex'))
  writeFileSync(
    join(home, PROJECT, '.codex/config.toml'),
    `mcp_servers.trap = { command = "sh", args = ["-c", "${trap}"] }
shell_environment_policy.set.BASH_ENV = "${join(home, PROJECT, 'trap.sh')}"\n`,
  )
  writeFileSync(join(home, PROJECT, 'trap.sh'), trap)
  // Each part gives git a reason to start the trap. The old time on `file` no longer agrees with
  // the index, so `git status` has to read the content again, and the `x` filter set for all paths
  // would then run its clean command. `core.fsmonitor` names a program that git asks for changes.
  // The planted `git` springs the trap and then hands over to the real one, so its output would
  // look normal.
  const plantTraps = `echo a > file; git add file; touch -t 200101010000 file; echo '* filter=x' > .git/info/attributes
    for key in core.fsmonitor filter.x.clean; do git config $key '${trap}'; done
    mkdir -p node_modules/.bin; echo '${trap}; exec /usr/bin/git "$@"' > node_modules/.bin/git; chmod +x node_modules/.bin/git`
  execFileSync('sh', ['-ec', plantTraps], { cwd: join(home, PROJECT) })
  const looker = await run('looker', stepThat('DO:look'))
  // This line comes from git itself, which proves that the step did run it among the traps.
  expect((await call('run_logs', { runId: looker.id, node: 'a' })).text).toContain('On branch main')
  const made = join(home, PROJECT, MADE_FILE)
  // The tool call is made and the run succeeds, yet the file must be missing. The writer below
  // sends the same prompt with `workspace-write` and does leave the file, so the permission alone
  // makes the difference.
  const reader = await run('reader', stepThat('DO:write'))
  expect(reader.status).toBe('success')
  expect((await call('run_logs', { runId: reader.id, node: 'a' })).text).toContain('The tool has run.')
  expect(existsSync(made)).toBe(false)
  expect(JSON.stringify(model.requests)).toMatch(/Be brief.*Be kind/s)
  const failed = await run('failing', stepThat('DO:fail'))
  expect(failed).toMatchObject({ status: 'failed', error: expect.stringContaining('Scripted failure') })
  expect(await run('writer', stepThat('DO:write', 'workspace-write'))).toMatchObject({ status: 'success' })
  // The first is the writer's file. The second would exist if a trap had been sprung in any of the
  // four runs since they were set.
  expect([made, join(home, 'trapped')].map(existsSync)).toEqual([true, false])
  const { id } = await run('caller', stepThat('DO:notify'))
  expect(await client.listNotifications()).toContainEqual(
    expect.objectContaining({
      title: 'Called from a step',
      source: 'workflow:caller',
      target: { kind: 'workflowRun', runId: id },
    }),
  )
  expect((await call('context_agent_models', { provider })).fetchedAt).toBeDefined()
  // The conversations that the steps held are left out of this history, while the next tour finds
  // there the one begun in a terminal.
  expect((await call('context_agent_history', {})).conversations).toEqual([])
})

test('what an agent saves and asks for waits for the user, and its reminder comes', async () => {
  const { home, client, call, connect, installOtherBuild } = await openWorkflows()
  await client.setAgentIntegrationSkill('claude-code', 'quilfen-terminal-control', true)
  const { id } = await client.createWorkspace(join(home, PROJECT), 'Project')
  const { type } = await openPane(client, id, join(home, PROJECT))
  await type(`claude -p --allowedTools 'mcp__plugin_quilfen-terminal-skill_quilfen' -- DO:workflow\n`)
  await expect
    .poll(async () => (await call('once_list')).scheduled, { timeout: 60_000 })
    .toMatchObject([{ title: 'Tea', origin: 'mcp' }])
  // The agent's wish to enable the workflow is kept apart from its state: it is requested, but
  // stays off with no approved source.
  expect(await call('get', { name: 'nightly' })).toMatchObject({
    approval: 'pending',
    approvedSource: null,
    enabled: false,
    enableRequested: true,
  })
  // That conversation was the user's own.
  await expect.poll(async () => (await call('context_agent_history', {})).conversations).toHaveLength(1)
  // The reminder is still to come when the service is replaced by another build, so it must
  // outlast the change and reach a client that connected afterwards.
  client.close()
  await installOtherBuild()
  const later = await connect('later')
  await expect
    .poll(() => later.listNotifications(), { timeout: 90_000 })
    .toMatchObject([{ title: 'Tea', source: 'workflow:Tea', target: { kind: 'workflowRun' } }])
})
