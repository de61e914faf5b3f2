/*
 * Tests the explorer on real files and folders below the home of a page from openPage. Most of the
 * tests control timing: they hold back a listing, or replace a quilfen method so that a batch
 * stays unanswered or only seems done. They then compare the rows, the selection, the history or
 * the open question. Each test begins with openExplorer, which waits until the explorer shows the
 * home folder.
 */
import { realpathSync, symlinkSync, writeFileSync } from 'node:fs'
import type { KeyboardEvent } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { onlyTreePath } from '../../../../domain/files/tree-selection'
import { answerConfirmation, openConfirmation } from '../../../model/dialogs/ask-to-confirm'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { openDocument } from '../../documents/open-document'
import { submitNewWorkspace } from '../../workspaces/new-workspace'
import { removeEntries } from '../actions/remove-entries'
import { runExplorerOperations } from '../actions/run-operations'
import { followTreeKeys } from '../tree/tree-keys'
import { explorerRows } from './explorer-rows'
import { explorer, select } from './explorer-store'
import { keepExplorer } from './keep-explorer'
import { refreshExplorer, reloadListing } from './listings'
import { navigate, stepInHistory } from './navigate'
import { expand, reveal } from './reveal'
import { watchShownFolders } from './watch-folders'

async function openExplorer(...folders: string[]) {
  const page = await openPage()
  const at = (name: string) => `${page.home}/${name}`
  // Made one after another in the given order, so that a parent such as a can come before a/1.
  for (const folder of folders) await quilfen.createDirectory(at(folder))
  onTestFinished(keepExplorer())
  // The explorer gets to the home folder by itself. A test that navigated sooner could be
  // overtaken by that.
  await expect.poll(() => explorer.getState().location.path).toBe(page.home)

  return {
    ...page,
    at,
    /** The next listing is read at once, and arrives when the returned function is called. */
    holdNextListing: () =>
      new Promise<() => void>(held => {
        // Only one call is caught: the original is back before the listing is awaited, so later
        // calls pass freely. The outer promise resolves when the listing has been read, with the
        // function that lets it arrive.
        const { listDirectory } = quilfen
        quilfen.listDirectory = async path => {
          quilfen.listDirectory = listDirectory
          const listing = await listDirectory(path)
          return new Promise(arrive => held(() => arrive(listing)))
        }
      }),
  }
}

const names = () => explorerRows(explorer.getState()).map(({ entry }) => entry.name)

test('a late listing shows neither a folder that was left nor entries that are gone', async () => {
  const { at, holdNextListing } = await openExplorer('a', 'a/1', 'b', 'b/2')
  // The array is evaluated in order, so the hold is in place before navigate asks for its listing.
  const [slow, slowNavigation] = [holdNextListing(), navigate(at('a'))]
  const arrive = await slow
  await navigate(at('b'))
  arrive()
  await slowNavigation
  // The late listing of a would have shown 1.
  expect(names()).toEqual(['2'])

  const [held, olderReload] = [holdNextListing(), reloadListing(at('b'))]
  const release = await held
  // The held listing was read while b/2 still existed. The newer reload finds it gone, and the
  // older answer must not bring it back.
  await quilfen.deleteFile(at('b/2'))
  await reloadListing(at('b'))
  release()
  await olderReload
  expect(names()).toEqual([])
})

test('going back finds a folder as it was left, and an open folder that is gone is no failure', async () => {
  const { at } = await openExplorer('a', 'a/1', 'a/1/x', 'a/2', 'a/2/y', 'b')
  await navigate(at('a'))
  await Promise.all([expand(at('a/1')), expand(at('a/2'))])
  // b lies outside a, so revealing it leaves a while both of its folders are open.
  await reveal(at('b'))
  stepInHistory(-1)
  // x and y have rows only if both folders are open again.
  await expect.poll(names).toEqual(['1', 'x', '2', 'y'])

  // a/1 is still among the open folders, so the refresh meets a folder that no longer exists.
  await quilfen.deleteFile(at('a/1'))
  await refreshExplorer()
  expect([names(), explorer.getState().error]).toEqual([['2', 'y'], null])

  shell.setState({ activeConnectionId: 'another', connectionState: 'connecting' })
  // Nothing is awaited after the change of connection, so rows and history have to be emptied
  // within setState itself.
  expect([names(), explorer.getState().visits.history]).toEqual([[], []])
})

test('a folder shows what changed while it was closed, and what changes while it is being read', async () => {
  const { at, count, holdNextListing } = await openExplorer('a', 'a/1')
  await navigate(at('a'))
  await quilfen.createDirectory(at('a/2'))
  const held = holdNextListing()
  const stop = watchShownFolders()
  const release = await held
  // The held listing was read before a/3 was made, so 3 can appear only through another listing.
  await quilfen.createDirectory(at('a/3'))
  release()
  await expect.poll(names).toEqual(['1', '2', '3'])

  // As a worktree that an agent removes.
  await quilfen.deleteFile(at('a'))
  await expect.poll(() => explorer.getState().error).toContain('No such file')
  await quilfen.createDirectory(at('a'))
  // The test asks for no refresh here: the watching alone has to notice that the folder is back.
  await expect.poll(() => explorer.getState().error).toBeNull()
  stop()
  // After the stop, each watch that was begun has to be matched by an end.
  expect(count('unwatchDirectory')).toBe(count('watchDirectory'))
})

test('a file that comes in front is selected, but not while somebody is at work in the tree', async () => {
  const { at, home } = await openExplorer()
  for (const name of ['a', 'b']) writeFileSync(at(name), '')
  await submitNewWorkspace('app', home)
  const selected = () => explorer.getState().location.selection.paths
  const tree: { inUse: object | null } = { inUse: null }
  // Whatever selector is asked for, the stub answers with inUse: null while nobody is in the tree,
  // an object while somebody is.
  vi.stubGlobal('document', { querySelector: () => tree.inUse })
  await openDocument(at('a'), { preview: true })
  await expect.poll(selected).toEqual([at('a')])

  tree.inUse = {}
  const { statPath } = quilfen
  // Resolves in a timeout after a stat has settled, so that code waiting for the same answer can
  // still change the selection before it is checked.
  const isRevealed = new Promise<void>(resolve => {
    quilfen.statPath = path => statPath(path).finally(() => setTimeout(resolve))
  })
  await openDocument(at('b'), { preview: true })
  select(onlyTreePath(at('a')))
  await isRevealed
  expect(selected()).toEqual([at('a')])
})

test('what the user has agreed to delete goes while another change runs', async () => {
  const { at } = await openExplorer()
  const kinds: string[] = []
  // The promise never settles, so the copy is still running when the removal starts. A recorded
  // kind shows that its batch got as far as this call.
  quilfen.runFileOperations = (_id, [operation]) => {
    kinds.push(operation!.kind)
    return new Promise(() => {})
  }
  void runExplorerOperations([{ kind: 'copy', path: at('large'), destination: at('copy') }])
  void removeEntries([at('a')])
  await expect.poll(() => openConfirmation.current()).not.toBeNull()
  answerConfirmation(true)
  await expect.poll(() => kinds).toEqual(['copy', 'trash'])
})

test('who deletes through a link out of the workspace is asked about the real place', async () => {
  const { at, home } = await openExplorer('project', 'project/src', 'precious')
  // Link targets are relative to the link's own folder: app leads to project, build leaves it for
  // precious, and lib stays inside at src.
  symlinkSync('project', at('app'))
  symlinkSync('../precious', at('project/build'))
  symlinkSync('src', at('project/lib'))
  await submitNewWorkspace('app', at('app'))
  // The home folder may itself be reached through a link, and the question names the resolved
  // place.
  const real = realpathSync(home)
  // Only a path that goes through build gets its real place. Removing build itself takes the link,
  // which lies in the workspace, and lib does not lead out.
  for (const [name, named] of [
    ['app/build/a', `${real}/precious/a`],
    ['app/build', at('app/build')],
    ['app/lib/a', at('app/lib/a')],
  ] as const) {
    const removal = removeEntries([at(name)])
    await expect.poll(() => openConfirmation.current()?.question).toBe(`Move “${named}” to the Trash?`)
    // Refusing ends the removal, so nothing is deleted and the next round starts without an open
    // question.
    answerConfirmation(false)
    await removal
  }
})

test('no arrow key leads to a deleted entry before its folder is listed again', async () => {
  const { at, holdNextListing } = await openExplorer('a', 'b', 'c')
  // Reports each operation as done but leaves the disk alone. As b still exists there, the checks
  // have to come before the held listing is released.
  quilfen.runFileOperations = async (_id, operations) => operations.map(operation => ({ operation }))
  select(onlyTreePath(at('b')))
  const held = holdNextListing()
  const running = runExplorerOperations([{ kind: 'delete', path: at('b') }])
  const release = await held
  expect(names()).not.toContain('b')
  // The focus has passed from b to c, the entry after it, while the refresh still waits.
  expect(explorer.getState().location.selection.focus).toBe(at('c'))
  release()
  await running
})

test('no arrow key leads away from a renamed entry before it is listed', async () => {
  const { at } = await openExplorer()
  // The rename never finishes, so no row for renamed comes of it.
  quilfen.runFileOperations = () => new Promise(() => {})
  void runExplorerOperations([{ kind: 'move', path: at('a'), destination: at('renamed') }])
  select(onlyTreePath(at('renamed')))
  for (const name of ['HTMLInputElement', 'HTMLElement']) vi.stubGlobal(name, class {})
  const press = { key: 'ArrowDown', code: 'ArrowDown', preventDefault() {}, stopPropagation() {} }
  followTreeKeys(press as KeyboardEvent<HTMLElement>)
  // Without a row for the focused path there is no next entry to go to, and the key must leave the
  // focus where it is.
  expect(explorer.getState().location.selection.focus).toBe(at('renamed'))
})
