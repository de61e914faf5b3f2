/*
 * Hands search results to runSearchResult on a page opened for each test, and checks the outcome
 * in the stores, the counted requests and the toasts. Each test begins with a workspace 'app' at
 * /tmp that is already selected. Results whose effect is checked on the very next line without an
 * await have to work synchronously, which holds for focusing a tab or an agent and for opening the
 * settings.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AgentHistoryEntry } from '../../../domain/agents/agent-history'
import { perLaunchAgent } from '../../../domain/agents/launch-agents'
import { agentManagement } from '../../features/agents/management/agent-management'
import { openBrowserTabs } from '../../features/browser/tabs/browser-tabs'
import type { SearchAction } from '../../features/search/search-entry'
import { searchPalette, toggleSearch } from '../../features/search/search-slot'
import { settingsStore } from '../../features/settings/settings-store'
import { submitNewWorkspace } from '../../features/workspaces/new-workspace'
import { splitFocusedPane } from '../../model/panes/split-pane'
import { changeMachinePreferences } from '../../model/preferences/page-preferences'
import { selectedWorkspace } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { runSearchResult } from './run-search-result'

let page: Awaited<ReturnType<typeof openPage>>
let workspaceId: string

beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  // Relies on the awaited call above having selected the workspace it made.
  workspaceId = shell.getState().selectedWorkspaceId!
})

/**
 * A function and not a value, as the shown tab changes in the course of a test.
 */
const shownTab = () => shell.getState().selectedSessionTabId

test('a session comes to the front from anywhere, and one that has closed meanwhile is missed', async () => {
  const firstPaneId = shell.getState().selectedPaneId
  const tabId = shownTab()!
  // Adds a second pane to the same tab and selects it, so that a result for the pane and one for
  // the tab can be told apart.
  await splitFocusedPane('RIGHT')
  const secondPaneId = shell.getState().selectedPaneId!
  // Takes the selection to another workspace, from where the results below have to bring it back.
  // Its tab also serves as one that exists but belongs elsewhere.
  await submitNewWorkspace('other', '/usr')
  const foreignTabId = shownTab()!

  const ids = { workspaceId, tabId }
  runSearchResult({ type: 'focus-agent', ...ids, paneId: secondPaneId })
  expect(shell.getState()).toMatchObject({ selectedWorkspaceId: workspaceId, selectedPaneId: secondPaneId })
  runSearchResult({ type: 'focus-tab', ...ids })
  // The tab's result leads to its first pane, although the second was selected just before.
  expect(shell.getState().selectedPaneId).toBe(firstPaneId)

  const before = shell.getState()
  // A tab is missed in two ways: no tab has the id, or the tab lives in a workspace other than the
  // one named. The pair has to match, not just the tab's id.
  for (const tabId of ['closed', foreignTabId]) runSearchResult({ type: 'focus-tab', workspaceId, tabId })
  runSearchResult({ type: 'focus-agent', ...ids, paneId: 'closed' })
  // toBe compares the state object itself, so the three misses must not write to the store at all,
  // not even equal values.
  expect(shell.getState()).toBe(before)
  expect(page.toasts).toEqual(Array(3).fill('Session closed: It closed while search was open.'))
})

test('every other kind of result starts what it stands for, once', async () => {
  // Gives the launch agents a command for resuming, which the history result further down makes
  // use of.
  await changeMachinePreferences(() => ({ agentResumeCommands: perLaunchAgent(() => 'echo') }))
  const entry = { provider: 'agy', sessionId: '34ae5667-a55e-4941-be1a-1f2abc6fa654', worktreePath: '/tmp' }
  const history = { ...entry, workspaceId } as AgentHistoryEntry
  // Pairs each action with the one request that it has to cause.
  const actions: [action: SearchAction, request: Parameters<typeof page.count>[0]][] = [
    [{ type: 'ask', agent: 'pi', prompt: 'why?' }, 'createSessionTab'],
    [{ type: 'file', path: '/etc/hostname', workspaceId }, 'openFile'],
    [{ type: 'history', entry: history }, 'resumeAgentSession'],
  ]
  for (const [action, request] of actions) {
    // A conversation is found while the temporary tabs are shown, too.
    if (action.type === 'history') shell.setState({ selectedWorkspaceId: null })
    await runSearchResult(action)
    // The request's name stands on both sides so that a failure shows which action it was. The
    // page counts from its opening, so a 1 also proves that neither the setup nor an earlier
    // action sent the same request.
    expect([request, page.count(request)]).toEqual([request, 1])
  }
  // The history result ran last and with no workspace selected, so the selection found here is its
  // doing.
  expect(selectedWorkspace(shell.getState())?.id).toBe(workspaceId)

  await runSearchResult({ type: 'web', url: 'https://site.org/', search: false })
  expect(openBrowserTabs(shell.getState()).map(({ url }) => url)).toEqual(['https://site.org/'])
  runSearchResult({ type: 'command', command: 'settings' })
  expect(settingsStore.getState().target).toEqual({ tab: 'appearance', settingId: null })
  const target = { tab: 'terminal', settingId: 'terminal.scrollback' } as const
  runSearchResult({ type: 'settings', ...target })
  expect(settingsStore.getState().target).toEqual(target)
  runSearchResult({ type: 'agents', tab: 'usage' })
  expect(agentManagement.current()).toBe('usage')
  expect(page.toasts).toEqual([])
})

test('the next search begins with a question that no agent has got', async () => {
  // Reports the workspace's folder as unavailable, which keeps the question from getting to an
  // agent.
  page.quilfen.getWorkspaceDirectory = async () => ({ rootPath: '/tmp', available: false })
  await runSearchResult({ type: 'ask', agent: 'pi', prompt: 'why?' })
  // The question is kept for one opening only: the first search starts with it, the second
  // without. The toggle at the end of each round closes the palette for the next.
  for (const query of ['why?', '']) {
    toggleSearch()
    expect(searchPalette.current()).toEqual({ query })
    toggleSearch()
  }
})

test('the machine that is shown already is left alone, unless its connection is lost', async () => {
  // Taken as a starting point, since opening the page may have connected already.
  const connects = page.count('connectLocal')
  runSearchResult({ type: 'server', id: 'local' })
  expect(page.count('connectLocal')).toBe(connects)
  // Changes only what the store says of the connection. That is enough for the same result,
  // ignored a moment ago, to connect.
  shell.setState({ connectionState: 'disconnected' })
  runSearchResult({ type: 'server', id: 'local' })
  // Connecting takes time, so the state is polled before the count is compared. One more than at
  // the start means that the first result sent nothing and the second connected once.
  await expect.poll(() => shell.getState().connectionState).toBe('connected')
  expect(page.count('connectLocal')).toBe(connects + 1)
})
