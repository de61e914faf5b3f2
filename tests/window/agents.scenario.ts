/*
 * Feeds the rail made-up agents and checks the names, states and summary that it shows. The page's
 * own snapshot call is wrapped, so the workspace and its tabs are real while the agents in them
 * are not.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Agent, AgentState } from '../../src/domain/agents/agent'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp({ chromiumFlags: ['--force-prefers-reduced-motion'] })
  window = await connectedWindow(app)
})

/**
 * Covers a kind that the window has no name for, and one agent that has exited. The ids are filled
 * in once there are panes to take them from.
 */
const agents: Partial<Agent>[] = (
  [
    ['claude', 'WORKING'],
    ['from-tomorrow', 'UNKNOWN'],
    ['codex', 'COMPLETED_UNREAD'],
    ['pi', 'IDLE'],
    ['pi', 'EXITED'],
  ] as [kind: string, state: AgentState][]
).map(([kind, state]) => ({ kind, state, sessionId: '', displayName: '', observedAtUnixMs: '0' }))

test('the rail shows which agents there are, and what they want', async () => {
  // Agents are dealt out in the order of the tabs, from a fresh list at every call, so repeated
  // snapshots agree. Panes beyond the list get none. The loop starts at 1 because the workspace
  // brings its first tab: five agents need four more.
  await window.evaluate(`(async () => {
    const { getSnapshot } = quilfen
    quilfen.getSnapshot = async () => {
      const snapshot = await getSnapshot()
      const agents = ${JSON.stringify(agents)}
      for (const { panes: [pane] } of snapshot.workspaces.flatMap(({ sessionTabs }) => sessionTabs)) {
        const agent = agents.shift()
        pane.agent = agent ? { ...agent, id: pane.id, paneId: pane.id } : null
      }
      return snapshot
    }
    const { id } = await quilfen.createWorkspace(${JSON.stringify(app.home)}, 'Shop')
    for (let tab = 1; tab < ${agents.length}; tab++) await quilfen.createSessionTab(id, ${JSON.stringify(app.home)})
  })()`)
  await window.waitFor('.agent-status-indicator.idle')
  const rows = await window.evaluate(`Array.from(document.querySelectorAll('.workspace-agent-row'), row => [
    row.querySelector('.agent-kind-icon').title,
    row.querySelector('.agent-status-indicator').ariaLabel,
  ])`)
  // Four rows for five agents, as the exited one gets none. The unknown kind keeps its raw name,
  // and its unknown state asks for attention.
  expect(rows).toEqual([
    ['Claude Code', 'Working'],
    ['from-tomorrow', 'Needs attention'],
    ['Codex', 'Completed'],
    ['Pi', 'Idle'],
  ])
  const arc = await window.evaluate(`{
    const { strokeDasharray, animationName } = getComputedStyle(document.querySelector('.working > .arc'))
    ;[strokeDasharray, animationName]
  }`)
  // With reduced motion, the arc neither moves nor is dashed.
  expect(arc).toEqual(['none', 'none'])

  await window.click('.workspace-disclosure')
  // Folded up, the workspace counts three of the five; the idle and the exited agent are left out.
  await window.waitFor('[aria-label="1 needs attention, 1 completed, 1 working"]')
})
