import { expect, test } from 'vitest'
import { openAgentWindow } from './agent-window'

test('agents start from the start screen and the menu, and the rail tells them apart', async () => {
  const { window, client, paneOf } = await openAgentWindow()
  const newestPane = async (kind: string) => {
    const pane = async () => (await client.getSnapshot()).workspaces[0]!.sessionTabs.at(-1)?.panes[0]
    await expect.poll(async () => (await pane())?.agent).toMatchObject({ kind, state: 'IDLE' })
    await window.waitFor('.terminal-native-input:focus')
    return paneOf((await pane())!.id)
  }
  const choose = async (name: string) => {
    await window.rightClick('.new-tab-button')
    await window.waitForGone('[role=menuitem]', 'Antigravity')
    await window.click('[role=menuitem]', name)
  }

  await window.press('Meta+KeyW')
  await window.waitFor('.start-state-actions')
  await window.click('.start-state-actions button', 'Claude')
  const claude = await newestPane('claude')
  await claude.send('DO:hello and greet me kindly')
  await window.waitFor('.workspace-agent-row', 'Scripted title')
  await claude.send('DO:shell')
  await claude.untilState('NEEDS_ACTION')

  await choose('Gemini CLI')
  await newestPane('gemini')

  await choose('Pi')
  const pi = await newestPane('pi')
  await pi.send('DO:hello and rename the basket')
  await window.waitFor('.workspace-agent-row', 'rename the basket')

  await choose('Codex')
  await window.click('dialog button', 'Add and start')
  const codex = await newestPane('codex')
  await codex.send('DO:slow')
  await codex.untilState('WORKING')
  for (const state of ['needs-action', 'idle', 'working']) {
    await window.waitFor(`.workspace-agent-row .agent-status-indicator.${state}`)
  }
})
