/*
 * Calls the quilfen command as a user, a script and an agent would, and checks both its effect on
 * connected clients and the sentence it prints. The key of a real pane is first written to a file
 * by the shell in that pane. The scenario then uses this key outside the pane, with wrong keys
 * beside it, from the command line and over the Model Context Protocol. Towards the end the
 * clients and then the service go away, so the order of these steps matters.
 */
import { spawnSync } from 'node:child_process'
import { readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Client } from '@modelcontextprotocol/sdk/client/index.js'
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js'
import { expect, test } from 'vitest'
import { openPane } from '../../src/service/agents/testing/replayed-agent'
import { testEnvironment } from '../../src/service/testing/test-environment'
import { installService } from './installed-service'

test('the tool acts for the pane whose key it has, and says in a sentence what it cannot do', async () => {
  const { home, connect, terminate } = await installService()
  const [typist, other] = [await connect('a'), await connect('b')]
  const workspace = await typist.createWorkspace(home, 'Test')
  await other.getSnapshot()
  const { paneId, type } = await openPane(typist, workspace.id, home)
  const told = (client: typeof other, kind: string) => client.events.filter(event => event.kind === kind)

  // echo -n leaves out the line break, so the file holds exactly the key. The same file then
  // serves as the one to open.
  await type(`echo -n $QUILFEN_PANE_KEY > key; quilfen notify Built 'In **3 s**'; quilfen open key\n`)
  await expect
    .poll(() => told(typist, 'fileOpenRequested'))
    .toMatchObject([{ workspaceId: workspace.id, path: join(home, 'key'), paneId }])
  const notification = { title: 'Built', body: 'In **3 s**', target: { workspaceId: workspace.id, paneId } }
  expect(await other.listNotifications()).toMatchObject([notification])
  expect(told(other, 'notification')).toMatchObject([{ notification }])
  // A notification reaches both clients, but a file opens only at the one that typed.
  expect(told(other, 'fileOpenRequested')).toEqual([])

  const key = readFileSync(join(home, 'key'), 'utf8')
  // Puts the exit status and all output into one string: a quiet success is 0, and a failure is 1
  // followed by its sentence.
  const run = (line: string, paneKey = key) => {
    const env = { ...testEnvironment(home), QUILFEN_PANE_ID: paneId, QUILFEN_PANE_KEY: paneKey }
    const { status, stdout, stderr } = spawnSync('sh', ['-c', `PATH=~/.local/bin:$PATH; ${line}`], {
      env,
      cwd: home,
    })
    return `${status} ${stdout}${stderr}`.trim()
  }
  expect(run('quilfen --help')).toMatch(/^0 .*quilfen notify <title>/s)
  expect(run('quilfen notify Tests have passed')).toMatch(/^1 Write quilfen notify <title> .*\.$/)
  expect(run('quilfen open missing')).toBe(`1 No such file or directory: ${home}/missing`)
  // The wrong key has the right length, so it is its content that is refused.
  expect(run('quilfen open key', 'f'.repeat(key.length))).toMatch(/^1 This works only in a terminal of .*\.$/)
  expect(run('quilfen notify Anybody', '')).toBe('0')

  // Starts the tool as a server on standard input and output, and goes on to split and type only
  // if the list of panes was granted. The first answer is returned either way, so the caller can
  // check a refusal as well.
  const callAsAgent = async (paneKey: string) => {
    const agent = new Client({ name: 'agent', version: '1' })
    const env = { ...testEnvironment(home), QUILFEN_PANE_ID: paneId, QUILFEN_PANE_KEY: paneKey }
    await agent.connect(
      new StdioClientTransport({ command: join(home, '.local/bin/quilfen'), args: ['mcp'], env }),
    )
    const { tools } = await agent.listTools()
    expect(tools.find(({ name }) => name === 'quilfen_pane_type')?.inputSchema.required).toEqual(['pane'])
    const call = (name: string, given = {}) =>
      agent.callTool({ name: `quilfen_pane_${name}`, arguments: given })
    const answer = await call('list')
    if (!answer.isError) {
      const { content } = await call('split')
      const [{ text: pane }] = content as [{ text: string }]
      // Each call appends one digit to the file. The calls are sent together, so 12345678 appears
      // only if they are carried out in the order in which they came.
      const type = (step: string) => call('type', { pane, text: `printf ${step} >> steps`, key: 'enter' })
      // Some agents do not wait for one tool before they call the next.
      await Promise.all([...'12345678'].map(type))
      await expect.poll(() => readFileSync(join(home, 'steps'), 'utf8')).toBe('12345678')
    }
    await agent.close()
    return answer
  }
  expect(JSON.stringify(await callAsAgent(key))).toContain(paneId)
  expect(await callAsAgent('')).toMatchObject({
    isError: true,
    content: [{ text: expect.stringMatching(/\.$/) }],
  })

  // The link gives the shell another name, and the file is the script it runs. The tool is thus
  // called by a process whose command line reads ./codex app-server.
  symlinkSync('/bin/sh', join(home, 'codex'))
  writeFileSync(join(home, 'app-server'), 'quilfen open key; exit')
  expect(run('./codex app-server')).toMatch(/^1 .* --no-daemon\.$/)
  expect(JSON.stringify(await other.listNotifications())).toContain('promptCodexNoDaemon')

  // Polled, because the service may learn only a little later that its last window has gone.
  for (const client of [typist, other]) client.close()
  await expect.poll(() => run('quilfen open key')).toMatch(/^1 No window .*\.$/)
  await terminate()
  // The command remains installed after the service has ended, and has to explain that by itself.
  expect(run('quilfen notify Late')).toBe('1 The Quillfen service does not run on this machine.')
})
