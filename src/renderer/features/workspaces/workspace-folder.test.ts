/*
 * Tests what becomes of a workspace whose folder is missing or has been changed by another client.
 * Each test begins on a fresh page with one workspace at /tmp, and reads the outcome from the
 * shell store or the service's snapshot.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { hideRecoveryPrompt, hideRecoveryPromptWithWorkspace } from '../../model/folders/missing-folder'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { loadWorktrees } from '../git/load-repository'
import { newTerminalTab } from './new-terminal-tab'
import { submitNewWorkspace } from './new-workspace'
import { reassignWorkspaceFolder } from './workspace-folder'

let page: Awaited<ReturnType<typeof openPage>>
let workspace: Workspace

beforeEach(async () => {
  page = await openPage()
  await submitNewWorkspace('app', '/tmp')
  workspace = shell.getState().snapshot!.workspaces[0]!
})

test('a missing folder is asked about once, and again when a terminal is to open in it', async () => {
  const isPrompted = () => shell.getState().missingFolder?.isPromptOpen
  // Replaces the service's answer, so /tmp counts as missing whatever the disk holds.
  page.quilfen.getWorkspaceDirectory = async () => ({ rootPath: '/tmp', available: false })
  await loadWorktrees()
  expect(isPrompted()).toBe(true)
  hideRecoveryPrompt()
  await loadWorktrees()
  expect(isPrompted()).toBe(false)
  await newTerminalTab()
  expect(isPrompted()).toBe(true)
  // The prompt came up instead of a terminal: no tab was requested.
  expect(page.count('createSessionTab')).toBe(0)

  // The call runs at once, and what it returns runs when the test ends. It has to precede the new
  // workspace, whose arrival hides the prompt.
  onTestFinished(hideRecoveryPromptWithWorkspace())
  await submitNewWorkspace('other', '/usr')
  expect(isPrompted()).toBe(false)
})

test('a folder that another client has changed first stays as that client wants it', async () => {
  const other = await page.anotherComputer()
  // The workspace held here still names /tmp, so the request below states an outdated folder and
  // is refused.
  await other.quilfen.reassignWorkspaceDirectory(workspace.id, '/tmp', '/usr')
  await expect(reassignWorkspaceFolder(workspace, '/')).rejects.toThrow('This was changed elsewhere.')
  expect((await page.quilfen.getSnapshot()).workspaces[0]?.rootPath).toBe('/usr')
})
