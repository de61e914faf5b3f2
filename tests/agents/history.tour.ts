import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { launchAgentForProvider } from '../../src/domain/agents/launch-agents'
import { launchCommand } from '../../src/domain/agents/launch-command'
import { REAL_AGENTS, type RealAgent } from './agent-home'
import { openAgentWindow } from './agent-window'

const ANSWER = 'Hello from the stand-in.'

test.for(Object.keys(REAL_AGENTS) as RealAgent[])(
  'a conversation of %s is listed, goes on once, and is deleted alone',
  async kind => {
    const { window, client, project, workspace, pane, paneOf } = await openAgentWindow()
    const { start, exit } = REAL_AGENTS[kind]
    const list = async (scope: 'workspace' | 'repository' = 'workspace') =>
      (await client.listAgentHistory(workspace.id, 10, scope, '')).entries
    const talk = async (prompt: string) => {
      await window.type('clear\n')
      await expect.poll(pane.screen).not.toContain(ANSWER)
      await window.type(`${launchCommand(start, prompt, launchAgentForProvider(kind)!)}\n`)
      await expect.poll(async () => (await pane.agent())?.state).toMatch(/WORKING|COMPLETED_UNREAD|IDLE/)
      await expect.poll(pane.screen).toContain(ANSWER)
      const running = { lastPrompt: prompt, lastMessage: ANSWER, current: true }
      await expect.poll(async () => (await list())[0]).toMatchObject(running)
      await pane.send(exit)
      await pane.untilState('EXITED')
      return (await list())[0]!
    }

    const first = await talk(`DO:hello, and "don't" run $(date)`)
    const second = await talk('DO:hello once more, please')
    // Gemini CLI thinks of a title when it starts the next time, and Pi never does.
    const title = kind === 'gemini' || kind === 'pi' ? first.lastPrompt : 'Scripted title'
    expect(first).toMatchObject({ provider: kind, title, worktreePath: project, worktreeBranch: 'main' })

    const resume = () =>
      client.resumeAgentSession(workspace.id, workspace.id, kind, first.sessionId, project, start)
    const remove = () => client.deleteAgentHistory(workspace.id, kind, first.sessionId, project)
    const tab = await resume()
    const resumed = paneOf(tab.panes[0]!.id)
    await resumed.untilState('IDLE')
    await expect.poll(resumed.screen).toContain(ANSWER)
    expect(await resumed.screen()).toContain('$(date)')
    expect((await resume()).id).toBe(tab.id)
    await expect(remove()).rejects.toThrow('still running')
    await window.click('.workspace-agent-row', kind === 'pi' ? title : 'Scripted title')
    await window.waitFor('.terminal-native-input:focus')
    await resumed.send('DO:hello again')
    await expect
      .poll(async () => (await list())[0])
      .toMatchObject({ sessionId: first.sessionId, lastPrompt: 'DO:hello again', lastMessage: ANSWER })
    await expect.poll(async () => (await resumed.agent())?.state).not.toBe('WORKING')
    await resumed.send(exit)
    await resumed.untilState('EXITED')

    await remove()
    expect(await list('repository')).toMatchObject([{ sessionId: second.sessionId }])
    await client.validateAgentCommand(kind, start)
  },
)

test("a conversation goes on that Codex's background server still holds", async () => {
  const { window, client, workspace, pane, paneOf } = await openAgentWindow()
  await pane.send('codex')
  await pane.untilState('IDLE')
  await pane.send('DO:hello')
  await expect.poll(pane.screen).toContain(ANSWER)
  await pane.send('/quit')
  await pane.untilState('EXITED')

  await window.click('.file-sidebar .word-tabs button', 'History')
  await window.click('.conversation-open')
  await window.click('dialog button', 'Add and start')
  const tabs = async () => (await client.getSnapshot()).workspaces[0]!.sessionTabs
  await expect.poll(async () => (await tabs()).length).toBe(2)
  const resumed = paneOf((await tabs())[1]!.panes[0]!.id)
  await resumed.untilState('IDLE')
  await window.waitFor('.terminal-native-input:focus')
  await resumed.send('quick: DO:hello again')
  await expect
    .poll(async () => (await client.listAgentHistory(workspace.id, 10, 'workspace', '')).entries)
    .toMatchObject([{ lastPrompt: 'quick: DO:hello again', lastMessage: ANSWER, current: true }])
})

test("a pane of Codex runs the user's conversation, not that of a sub-agent", async () => {
  const { app, client, workspace, pane } = await openAgentWindow()
  const list = async () => (await client.listAgentHistory(workspace.id, 10, 'repository', '')).entries
  await pane.send(REAL_AGENTS.codex.start)
  await pane.untilState('IDLE')
  await pane.send('DO:spawn')
  await expect.poll(pane.screen).toContain('The tool has run.')
  await pane.send('DO:hello')
  await expect.poll(pane.screen).toContain(ANSWER)
  await expect.poll(list).toMatchObject([{ lastPrompt: 'DO:hello', current: true }])
  const locks = readdirSync(join(app.home, '.codex/thread-writer-locks'))
  expect(locks.filter(name => !name.startsWith('.'))).toHaveLength(2)
})
