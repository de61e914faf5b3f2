/*
 * Closes a pane, a tab and a workspace of a running test service, one after the other. Each goes
 * with the token of a fresh confirmation, and in between the test offers two tokens that do not
 * fit: one given for another pane, and one given before the workspace got another tab. The end
 * checks what the closed workspace leaves in the snapshot and in the keeper.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { startTestService } from '../testing/test-service'

test('what is closed must be what the user was asked about', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const workspace = await client.createWorkspace(service.home, 'Test')
  const [first] = workspace.sessionTabs
  const second = await client.createSessionTab(workspace.id, service.home)
  const split = await client.splitPane(second.panes[0]!.id, 'DOWN', second.layoutVersion)
  const [left, right] = split.panes
  const { epoch } = await client.acquireControl(second.id, false)
  await client.sendInput(right!.id, epoch, Buffer.from('sleep 1000\n'))
  await client.saveWorkbenchView({ workspaceId: workspace.id, layoutJson: '{ }' }, 0)
  const page = { id: 'page', url: 'https://example.org/', title: '', closed: false, placementJson: 'null' }
  const review = { reviewAgentPaneId: null, reviewAgentId: null, reviewStateJson: '{}' }
  await client.saveBrowserSession({ ...page, ...review, workspaceId: workspace.id }, 0)
  const commented = { ...page, ...review, id: 'commented', reviewStateJson: '{"comment":"Half a th"}' }
  await client.saveBrowserSession({ ...commented, workspaceId: workspace.id }, 0)

  // Both panes stand in the same tab at the same version, so the pane id alone makes this token
  // unfit for the right pane.
  const unused = await client.prepareClosePane(left!.id, split.layoutVersion)
  expect(unused.processRunning).toBe(false)
  await expect(client.closePane(right!.id, split.layoutVersion, unused.token)).rejects.toMatchObject({
    name: 'INVALID_CONFIRMATION',
  })
  // The shell needs a moment to start the program, so the question is asked again until the answer
  // says that one runs.
  const pane = await vi.waitFor(async () => {
    const confirmation = await client.prepareClosePane(right!.id, split.layoutVersion)
    expect(confirmation.processRunning).toBe(true)
    return confirmation
  })
  const closed = await client.closePane(right!.id, split.layoutVersion, pane.token)
  expect(closed?.panes.map(({ id }) => id)).toEqual([left!.id])
  // Without its right side the branch falls away, and the left leaf is the root again with the id
  // it had before the split.
  expect(closed?.root?.id).toBe(second.root?.id)

  const control = await client.acquireControl(first!.id, false)
  // The file is written after the stop signal has been sent, so its presence tells that the job is
  // suspended. A suspended job must still count as running.
  const suspending = Buffer.from('sleep 1000 & kill -STOP $!; : >suspended\n')
  await client.sendInput(first!.panes[0]!.id, control.epoch, suspending)
  await vi.waitFor(() => readFileSync(join(service.home, 'suspended')), 10_000)
  const tab = await client.prepareCloseSessionTab(first!.id, first!.layoutVersion)
  expect(tab.runningProcessCount).toBe(1)
  await client.closeSessionTab(first!.id, first!.layoutVersion, tab.token)
  const asked = await client.prepareCloseWorkspace(workspace.id)
  expect(asked).toMatchObject({ sessionTabCount: 1, paneCount: 1, runningProcessCount: 0 })
  await client.createSessionTab(workspace.id, service.home)
  // The new tab adds its id and version to what the token must match.
  await expect(client.closeWorkspace(workspace.id, asked.token)).rejects.toThrow('no longer valid')
  await client.closeWorkspace(workspace.id, (await client.prepareCloseWorkspace(workspace.id)).token)

  const { browserSessionsJson, ...rest } = await client.getSnapshot()
  expect(rest).toMatchObject({ workspaces: [], temporaryTabs: [], workbenchViewsJson: [] })
  // The page with an empty review closes with its workspace. The one with a half-written comment
  // stays open and only loses its workspace.
  expect(readBrowserSessions(browserSessionsJson)).toMatchObject([
    { id: 'page', closed: true },
    { id: 'commented', closed: false, workspaceId: null },
  ])
  expect((await service.keeper()).held).toEqual([])
})
