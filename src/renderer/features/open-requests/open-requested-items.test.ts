/*
 * Runs `keepOpeningRequestedItems` against a page whose queue of requests is a plain array.
 * Setting `launchPhase` to 'hidden' is what lets the queue be worked through. That happens on its
 * own after a store change, so the tests poll the completed ids before they look at workspaces,
 * toasts and counted calls.
 */
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ExternalOpenRequest } from '../../../domain/open-requests/external-open-request'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { activeDocumentPath } from '../documents/documents-store'
import { connectToThisMac } from '../machines/connect-machine'
import { serviceUpdateConsent } from '../machines/connection-dialogs'
import { submitNewWorkspace } from '../workspaces/new-workspace'
import { keepOpeningRequestedItems } from './open-requested-items'

const folder = (rootPath: string): ExternalOpenRequest => ({
  id: rootPath,
  kind: 'workspace',
  rootPath,
  filePath: null,
})

/** A page that is handed these requests, as soon as it asks. */
async function openPageFor(...requests: ExternalOpenRequest[]) {
  // The queue hands out its first request without removing it, and only completing it moves on to
  // the next. An item that is never completed would therefore come back each time, and the polls
  // below would not settle.
  const page = await openPage()
  const completed: string[] = []
  page.quilfen.onExternalOpenAvailable = () => () => {}
  page.quilfen.nextExternalOpenRequest = async () => requests[0] ?? null
  page.quilfen.completeExternalOpenRequest = async id => {
    completed.push(id)
    requests.shift()
  }
  // Following starts right here, and the function it returns is kept to end it after the test.
  // Otherwise the subscription to the shared store would live on into the next test.
  onTestFinished(keepOpeningRequestedItems())
  return { ...page, completed }
}

test('each item opens on this computer, whatever machine the window shows, and a bad one is told once', async () => {
  const file = { ...folder('/etc'), id: 'file', filePath: '/etc/hostname' } as ExternalOpenRequest
  const page = await openPageFor(folder('/usr'), folder('/gone'), file)
  await submitNewWorkspace('tools', '/usr')
  // Counted after the workspace is made, so that only connections made for the requests show up as
  // a difference. The three items together may add one.
  const connects = page.count('connectLocal')
  shell.setState({ activeConnectionId: 'far', selectedWorkspaceId: null })
  expect(page.completed).toEqual([])

  shell.setState({ launchPhase: 'hidden' })
  await expect.poll(() => page.completed).toEqual(['/usr', '/gone', 'file'])
  expect(page.count('connectLocal')).toBe(connects + 1)
  expect(page.toasts).toEqual([expect.stringContaining('Could not open the requested item: ')])
  const { snapshot, selectedWorkspaceId, frontView } = shell.getState()
  // '/usr' is already open as 'tools' and is only selected, '/gone' fails, and '/etc' becomes the
  // second workspace.
  expect(snapshot?.workspaces.map(({ label }) => label)).toEqual(['tools', 'etc'])
  expect([selectedWorkspaceId, frontView.kind]).toEqual([snapshot?.workspaces[1]?.id, 'leaf'])
})

test('a file opens in the workspace that was opened through a link to its folder', async () => {
  const disk = mkdtempSync('/tmp/open-')
  onTestFinished(() => rmSync(disk, { recursive: true }))
  writeFileSync(`${disk}/a`, '')
  // The link points back at its own folder, so both paths lead to the same place although their
  // texts differ. The file must then open by the path through the link, which the workspace uses.
  symlinkSync('.', `${disk}/link`)
  const page = await openPageFor({ ...folder(disk), filePath: `${disk}/a` } as ExternalOpenRequest)
  await submitNewWorkspace('linked', `${disk}/link`)
  shell.setState({ launchPhase: 'hidden' })
  await expect.poll(() => page.completed).toEqual([disk])
  expect(shell.getState().snapshot?.workspaces).toHaveLength(1)
  expect(activeDocumentPath(shell.getState())).toBe(`${disk}/link/a`)
})

test('no other machine is asked for a file when the window turns to it before the folder is open', async () => {
  const file = { ...folder('/etc'), id: 'file', filePath: '/etc/hostname' } as ExternalOpenRequest
  const page = await openPageFor(file)
  const { createWorkspace } = page.quilfen
  // The window turns away after the folder has been created and before the file is asked for,
  // which is the gap the second check in `openWorkspace` covers.
  page.quilfen.createWorkspace = async (...workspace) => {
    const created = await createWorkspace(...workspace)
    shell.setState({ activeConnectionId: 'far' })
    return created
  }
  shell.setState({ launchPhase: 'hidden' })
  await expect.poll(() => page.completed).toEqual(['file'])
  expect([page.count('openFile'), page.toasts]).toEqual([0, [expect.stringContaining('another machine')]])
})

test('what this computer cannot be reached for is dropped after one attempt', async () => {
  const page = await openPageFor(folder('/usr'), folder('/etc'))
  const connectLocal = vi.fn(() => Promise.reject(new Error('not now')))
  page.quilfen.connectLocal = connectLocal
  shell.setState({ connectionState: 'failed', launchPhase: 'hidden' })
  await expect.poll(() => page.completed).toEqual(['/usr', '/etc'])
  // The first item makes the attempt. When it fails, both items are completed without another one.
  expect(connectLocal).toHaveBeenCalledOnce()
  expect(shell.getState().snapshot?.workspaces).toEqual([])
})

test('who refuses to update this computer at a start is not asked again for what it was to open', async () => {
  const page = await openPageFor(folder('/usr'), folder('/etc'))
  const connectLocal = vi.fn(async () => ({
    updateRequired: true as const,
    currentVersion: '1.0.0',
    targetVersion: '2.0.0',
    temporaryRuntimeMigrationRequired: false,
  }))
  page.quilfen.connectLocal = connectLocal
  const connected = connectToThisMac()
  await expect.poll(() => serviceUpdateConsent.current()).toBeTruthy()
  // Refusing leaves the connection 'disconnected' without a reason, and that empties the queue.
  // The one call counted below is the one made by `connectToThisMac` here.
  serviceUpdateConsent.answer(false)
  await connected
  shell.setState({ launchPhase: 'hidden' })
  await expect.poll(() => page.completed).toEqual(['/usr', '/etc'])
  expect(connectLocal).toHaveBeenCalledOnce()
})
