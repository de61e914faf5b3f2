/*
 * Checks the order and names of tabs through a running service, and the limit on panes directly on
 * requireRoom. The first test reads whole lists of names from snapshots, so that one comparison
 * covers order and naming together.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { tree } from '../../domain/workbench/testing/tree-notation'
import { startTestService } from '../testing/test-service'
import { requireRoom } from './layout'

test('tabs keep the order and the names that their user gives them', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const folder = join(service.home, 'project')
  mkdirSync(folder)
  const workspace = await client.createWorkspace(folder, 'Test')
  const temporary = await client.createTemporaryTab()
  const [first] = workspace.sessionTabs
  const second = await client.createSessionTab(workspace.id, service.home)
  const third = await client.createSessionTab(workspace.id, folder)

  // Puts the third tab right after the first, which gives first, third, second.
  await client.reorderSessionTab({ sessionTabId: third.id, targetSessionTabId: first!.id, before: false })
  await expect(
    client.reorderSessionTab({ sessionTabId: temporary.id, targetSessionTabId: first!.id, before: true }),
  ).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })
  const { epoch } = await client.acquireControl(first!.id, false)
  // The shell prints the escape sequence that sets a terminal's title. It arrives some time later,
  // hence the waiting below.
  await client.sendInput(first!.panes[0]!.id, epoch, Buffer.from("printf '\\e]2;make\\a'\n"))
  await client.renameSessionTab(third.id, 'mine')

  const names = async () => {
    const { workspaces, temporaryTabs } = await client.getSnapshot()
    return [workspaces[0]!.sessionTabs, temporaryTabs].map(tabs => tabs.map(({ name }) => name))
  }
  // A home of /tmp/abc gives abc, the name of a tab whose terminal has set no title.
  const home = service.home.slice('/tmp/'.length)
  await vi.waitFor(async () => expect(await names()).toEqual([['make', 'mine', home], [home]]))
  await client.renameSessionTab(third.id, '')
  expect(await names()).toEqual([['make', 'project', home], [home]])
  expect(second.name).toBe(home)
})

test('a tab takes no more terminals than a window shows', () => {
  // Three panes give S(S(0|1)|2), so the tree grows deeper with each pane.
  const row = (length: number) =>
    tree(Array.from({ length }, (_, index) => `${index}`).reduce((others, pane) => `S(${others}|${pane})`))
  expect(requireRoom(row(100))).toEqual(row(100))
  expect(() => requireRoom(row(101))).toThrow('Open another tab.')
})
