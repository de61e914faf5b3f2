import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { AgentState } from '../../src/domain/agents/agent'
import { REAL_AGENTS, type RealAgent } from './agent-home'
import { openAgentWindow } from './agent-window'
import { MADE_FILE } from './scripted-model'

test.for(Object.keys(REAL_AGENTS) as RealAgent[])('%s shows each of its states, and no other', async kind => {
  const { window, client, model, project, pane } = await openAgentWindow()
  // The window would end each completion before the tour has seen it.
  await window.evaluate('void (quilfen.markAgentSeen = async () => {})')
  const seen: AgentState[] = []
  client.on('event', async event => {
    const state = event.kind === 'stateChanged' && (await pane.agent().catch(() => undefined))?.state
    if (state && state !== seen.at(-1)) seen.push(state)
  })
  const wanted: AgentState[] = []
  const reach = async (state: AgentState) => {
    wanted.push(state)
    await expect.poll(() => seen.at(-1)).toBe(state)
  }
  const finish = async () => {
    await reach('COMPLETED_UNREAD')
    await client.markAgentSeen(pane.paneId)
    await reach('IDLE')
  }
  const sessionId = async () => (await pane.agent())!.sessionId
  const hasDraft = async () => (await pane.agent())!.hasDraft

  await pane.send(REAL_AGENTS[kind].start)
  await pane.untilState('IDLE')
  await reach('IDLE')
  // A start that takes a busy machine more than 15 s is rightly unknown.
  expect(seen.splice(0, seen.length - 1).join()).toMatch(/^(STARTING)?(,UNKNOWN)?$/)
  await window.waitFor('.agent-status-indicator.idle')

  await window.type('Half')
  await expect.poll(hasDraft).toBe(true)
  // Only the screen tells what that has left.
  await window.press('Control+KeyW')
  await expect.poll(hasDraft).toBe(false)
  await window.setClipboardText('DO:hello first line')
  await window.press('Meta+KeyV')
  await expect.poll(pane.screen).toContain('first line')
  await window.press('Shift+Enter')
  await pane.send('second line')
  await finish()
  expect(JSON.stringify(model.requests)).toContain('first line\\nsecond line')
  await expect.poll(sessionId).not.toBe('')
  const firstSessionId = await sessionId()

  await pane.send('DO:slow')
  await reach('WORKING')
  await window.waitFor('.agent-status-indicator.working')
  await expect.poll(() => JSON.stringify(model.requests)).toContain('DO:slow')
  await window.press('Escape')
  if (kind === 'opencode') {
    await expect.poll(pane.screen).toContain('again to interrupt')
    await window.press('Escape')
  }
  await reach('IDLE')

  // Pi asks for no approval.
  for (const key of kind === 'pi' ? [] : ['Escape', 'Enter']) {
    await pane.send('DO:shell')
    await reach('NEEDS_ACTION')
    await window.waitFor('.agent-status-indicator[aria-label="Needs attention"]')
    await pane.answer(key)
    await (key === 'Enter' ? finish() : reach('IDLE'))
    expect(existsSync(join(project, MADE_FILE))).toBe(key === 'Enter')
  }

  // On OpenCode's screen a failure looks like any other message.
  if (kind !== 'opencode') {
    await pane.send('DO:fail')
    await reach('FAILED')
  }

  await pane.send(REAL_AGENTS[kind].clear)
  await expect.poll(pane.screen).not.toContain('DO:')
  await pane.untilState('IDLE')
  await pane.send('DO:hello again')
  // Without the focus some agents leave their cursor elsewhere.
  await window.evaluate('document.activeElement.blur()')
  await finish()
  await expect.poll(hasDraft).toBe(false)
  await window.click('.terminal-webgl-canvas')
  await expect.poll(sessionId).not.toBe(firstSessionId)

  await pane.send(REAL_AGENTS[kind].exit)
  await reach('EXITED')
  await window.waitForGone('.agent-status-indicator')
  const alarming = (states: AgentState[]) => states.filter(state => !/STARTING|WORKING|IDLE/.test(state))
  expect(alarming(seen)).toEqual(alarming(wanted))
})

test('Claude Code has finished when only a command of its turn goes on in the background', async () => {
  const { pane, model } = await openAgentWindow()
  await pane.send(REAL_AGENTS.claude.start)
  await pane.untilState('IDLE')
  await pane.send('DO:serve')
  await expect.poll(() => JSON.stringify(model.requests)).toContain('running in background')
  await pane.untilState('IDLE')
})
