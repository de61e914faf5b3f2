/*
 * Tests starting and resuming agents against a test page whose calls and toasts can be inspected.
 * Each test begins with a workspace in /tmp and with every agent's command replaced by a `printf`
 * that prints its arguments, so the terminal shows what an agent would have received. Single tests
 * then override a bridge method or the stored settings to force a failure, and check that neither
 * a stray tab nor a wrong toast is left behind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AgentHistoryEntry } from '../../../../domain/agents/agent-history'
import { LAUNCH_AGENTS, perLaunchAgent } from '../../../../domain/agents/launch-agents'
import { changeAgentSettings, changeMachinePreferences } from '../../../model/preferences/page-preferences'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { submitNewWorkspace } from '../../workspaces/new-workspace'
import { codexDaemonQuestion } from './codex-launch-command'
import { resumeAgentInWorkspace, startAgentInNewTab } from './start-agent'

/** Stands in for every agent: shows each of its arguments in brackets. */
const SHOW_ARGUMENTS = "printf '[%s]'"

let page: Awaited<ReturnType<typeof openPage>>

// The order matters: the page must be open before a workspace can be submitted and preferences
// changed.
beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  await changeMachinePreferences(() => ({ agentResumeCommands: perLaunchAgent(() => SHOW_ARGUMENTS) }))
})

/**
 * Rows are joined without a separator, so a text that wraps in the terminal is still found in one
 * piece.
 */
async function shownText(): Promise<string> {
  const terminal = await page.quilfen.subscribeTerminal(shell.getState().selectedPaneId!)
  return terminal!.grid.lines.flatMap(({ runs }) => runs.map(({ text }) => text)).join('')
}

test('a question reaches each agent as one argument, in a tab of its own', async () => {
  // Starts with a dash, closes a single quote and holds a command substitution: badly quoted, it
  // would be read as an option or run by the shell.
  const question = `-'; touch marker; '"$(date)"`
  for (const agent of LAUNCH_AGENTS) {
    await startAgentInNewTab(agent, question)
    // Output arrives some time after the typing, hence the poll. The leading `][` shows that
    // another argument came before the question.
    await expect.poll(shownText).toContain(`][${question}]`)
  }
  expect(page.count('createSessionTab')).toBe(LAUNCH_AGENTS.length)
})

test('no agent starts on a machine that does not tell its commands', async () => {
  // Without settings in the shell they have to be asked for, and that request is made to fail on
  // the next line.
  shell.setState({ agentSettings: null })
  page.quilfen.getAgentSettings = () => Promise.reject(new Error('The disk has failed.'))
  await startAgentInNewTab('pi')
  expect(page.toasts).toEqual([expect.stringContaining('The disk has failed.')])
  expect(page.count('createSessionTab')).toBe(0)
})

test('where the folder is gone there is no tab and no error, but the question what to do', async () => {
  page.quilfen.getWorkspaceDirectory = async () => ({ rootPath: '/tmp', available: false })
  await startAgentInNewTab('pi')
  expect(shell.getState().missingFolder?.isPromptOpen).toBe(true)
  expect([page.count('createSessionTab'), page.toasts]).toEqual([0, []])
})

test('a conversation goes on in the workspace that is asked for, and a refusal is shown', async () => {
  const target = shell.getState().selectedWorkspaceId!
  // The new workspace becomes the selected one, so the conversation is resumed from a workspace
  // other than its target.
  await submitNewWorkspace('other', '/usr')
  const sessionId = '34ae5667-a55e-4941-be1a-1f2abc6fa654'
  const entry = { provider: 'agy', sessionId, worktreePath: '/tmp' } as AgentHistoryEntry
  await expect(resumeAgentInWorkspace({ ...entry, worktreePath: '/gone' }, target)).rejects.toThrow()
  expect(page.toasts).toEqual(['Agent failed to start: No such file or directory: /gone'])

  const tabId = await resumeAgentInWorkspace(entry, target)
  expect(shell.getState()).toMatchObject({ selectedWorkspaceId: target, selectedSessionTabId: tabId })
  await expect.poll(shownText).toContain(`[--conversation][${sessionId}]`)
})

test('Codex does not start when its question is left, nor with settings that changed meanwhile', async () => {
  page.quilfen.codexSupportsNoDaemon = async () => true
  await changeAgentSettings(() => ({ codexResumeCommand: '/nowhere/codex' }))
  // Kept from before the second change below, to be put back later as settings that the machine no
  // longer has.
  const stale = shell.getState().agentSettings
  const start = async (choice: { action: 'add'; dismiss: false } | null) => {
    const started = startAgentInNewTab('codex')
    // The start pauses at its question; only then is there something to answer, and a moment to
    // swap the settings.
    await vi.waitUntil(codexDaemonQuestion.current)
    shell.setState({ agentSettings: stale })
    codexDaemonQuestion.answer(choice)
    await started
  }
  await start(null)
  await changeAgentSettings(() => ({ codexResumeCommand: '/elsewhere/codex' }))
  // The shell now holds '/nowhere/codex' while the machine has '/elsewhere/codex', so saving the
  // option is refused and the start fails.
  await start({ action: 'add', dismiss: false })
  // Exactly one toast for both runs: leaving the question is not reported as an error.
  expect(page.toasts).toEqual([expect.stringContaining('This was changed elsewhere.')])
  expect(shell.getState().agentSettings?.codexResumeCommand).toBe('/elsewhere/codex')
  expect(page.count('createSessionTab')).toBe(0)
})
