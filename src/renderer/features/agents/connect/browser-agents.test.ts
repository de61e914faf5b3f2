/*
 * Starts agents for a browser page through the real launch function and checks what the page's
 * record and the pending launch do afterwards. A shared helper opens a page with one workspace and
 * hands out `startWith`, which has to be awaited before a launch because the launch looks up its
 * command then. The first test follows an agent from launch through connection to exit, and the
 * second changes the connection while a launch is still waiting.
 */
import { expect, test } from 'vitest'
import { perLaunchAgent } from '../../../../domain/agents/launch-agents'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { changeMachinePreferences } from '../../../model/preferences/page-preferences'
import { shell } from '../../../model/state/shell-store'
import { refreshSnapshot } from '../../../model/state/snapshot'
import { openPage } from '../../../testing/open-page'
import { browserTab } from '../../browser/tabs/browser-tabs'
import { openBrowserView } from '../../browser/tabs/open-browser-view'
import { submitNewWorkspace } from '../../workspaces/new-workspace'
import { launchAgentForBrowser } from './launch-review-agent'

async function openPageWithWorkspace() {
  const page = await openPage()
  await submitNewWorkspace('app', page.home)
  // Gives the same command for each kind of agent, so a test decides what runs whichever agent it
  // launches.
  const startWith = (command: string) =>
    changeMachinePreferences(() => ({ agentResumeCommands: perLaunchAgent(() => command) }))
  return { ...page, workspaceId: shell.getState().selectedWorkspaceId!, startWith }
}

test('an agent that was started for a page stands in its record, and one that has ended is refused', async () => {
  const { quilfen, workspaceId, agentProgram, startWith } = await openPageWithWorkspace()
  const { path, started } = agentProgram('claude')
  await startWith(path)
  const id = openBrowserView('http://localhost:1/')!
  // Not awaited here: the launch resolves once a snapshot shows the agent, and the test first
  // takes hold of the started program so that it can end it later.
  const launched = launchAgentForBrowser(workspaceId, 'claude-code')
  const agent = await started
  const { paneId, agentId } = await launched
  await expect.poll(() => browserTab(id)?.revision).toBe(1)
  await quilfen.connectBrowserAgent(id, paneId, agentId)
  await refreshSnapshot()
  expect(browserTab(id)).toMatchObject({ reviewAgentPaneId: paneId, reviewAgentId: agentId })

  // The snapshot has to report the exit before connecting is tried again, or the call could still
  // meet a running agent.
  agent.exit()
  await expect
    .poll(async () => findPaneInSnapshot(await refreshSnapshot(), paneId)?.pane.agent?.state)
    .toBe('EXITED')
  await expect(quilfen.connectBrowserAgent(id, paneId, agentId)).rejects.toThrow(
    'This agent is no longer available in this workspace. Choose another agent.',
  )
})

test('a start ends with the machine that the window shows', async () => {
  const { workspaceId, count, startWith } = await openPageWithWorkspace()
  // A sleep of 60 seconds outlasts the 30 seconds a launch waits, so the launch is still pending
  // when the connection changes.
  await startWith('sleep 60')
  const launched = launchAgentForBrowser(workspaceId, 'agy')
  await expect.poll(() => count('sendInput')).toBe(1)
  shell.setState({ activeConnectionId: 'another' })
  await expect(launched).rejects.toThrow('The connected machine changed.')
})
