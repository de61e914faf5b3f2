// Measures how soon the window marks each state of a real agent, from the key or the model's answer that causes it:
// npm run test:agents -- --mode measure [-t 'claude|codex']. The first figure includes the agent's own delay; the
// second begins when the service has taken the state.
import { expect, test } from 'vitest'
import type { AgentState } from '../../src/domain/agents/agent'
import { REAL_AGENTS, type RealAgent } from '../agents/agent-home'
import { openAgentWindow } from '../agents/agent-window'

/** Notes the time of every key, and of every change of the mark. A completion stays until the next prompt. */
const WATCH = `{
  quilfen.markAgentSeen = async () => {}
  globalThis.watched = { keyAt: 0, marks: [] }
  addEventListener('keydown', () => { watched.keyAt = Date.now() }, true)
  new MutationObserver(() => {
    const mark = document.querySelector('.workspace-agent-row .agent-status-indicator')?.classList[1] ?? 'exited'
    const state = mark.toUpperCase().replaceAll('-', '_')
    if (state !== watched.marks.at(-1)?.state) watched.marks.push({ state, at: Date.now() })
  }).observe(document.body, { subtree: true, childList: true, attributeFilter: ['class'] })
}`

interface Watched {
  keyAt: number
  marks: { state: AgentState; at: number }[]
}

test.for(Object.keys(REAL_AGENTS) as RealAgent[])('%s', async kind => {
  const { window, model, pane } = await openAgentWindow()
  await window.evaluate(WATCH)
  const watched = () => window.evaluate<Watched>('watched')
  const rows = [`${kind.padEnd(20)}  in all, ms  from the service, ms`]
  const measure = async (step: string, state: AgentState, cause: 'key' | 'answer') => {
    await expect.poll(async () => (await watched()).marks.at(-1)?.state).toBe(state)
    const { keyAt, marks } = await watched()
    const shownAt = marks.at(-1)!.at
    const takenAt = Number((await pane.agent())!.observedAtUnixMs)
    const causedAt =
      cause === 'key' ? keyAt : Math.max(keyAt, ...model.answeredAt.filter(at => at <= takenAt))
    const figures = takenAt < causedAt ? ['already'] : [shownAt - causedAt, shownAt - takenAt]
    rows.push(step.padEnd(20) + figures.map(figure => String(figure).padStart(12)).join(''))
  }

  await pane.send(REAL_AGENTS[kind].start)
  await pane.untilState('IDLE')
  // An agent's first turn loads much of its program.
  await pane.send('DO:hello first')
  await pane.untilState('COMPLETED_UNREAD')

  await pane.send('DO:slow')
  await measure('prompt', 'WORKING', 'key')
  await expect.poll(() => JSON.stringify(model.requests)).toContain('DO:slow')
  if (kind === 'opencode') {
    await pane.answer('Escape')
    await expect.poll(pane.screen).toContain('again to interrupt')
  }
  await pane.answer('Escape')
  await measure('Escape during work', 'IDLE', 'key')

  // Pi asks for no approval.
  for (const key of kind === 'pi' ? [] : ['Escape', 'Enter']) {
    await pane.send('DO:shell')
    await measure('approval asked', 'NEEDS_ACTION', 'answer')
    await pane.answer(key)
    if (key === 'Escape') await measure('refused', 'IDLE', 'key')
  }
  if (kind === 'pi') await pane.send('DO:hello again')
  await measure('finished', 'COMPLETED_UNREAD', 'answer')

  if (kind !== 'opencode') {
    await pane.send('DO:fail')
    await measure('failing API', 'FAILED', 'answer')
    await pane.send(REAL_AGENTS[kind].clear)
    await expect.poll(pane.screen).not.toContain('DO:')
    await measure(REAL_AGENTS[kind].clear, 'IDLE', 'key')
  }
  await pane.send(REAL_AGENTS[kind].exit)
  await measure('exit', 'EXITED', 'key')
  console.log(rows.join('\n'))
})
