import { beforeEach, expect, test, vi } from 'vitest'
import type { DirectoryListing } from '../../../domain/files/file-records'
import { chosenFolder, FolderBrowsing, folderRows } from './folder-browsing'

/** Each folder with what it holds. Folders end with a slash. */
const FOLDERS: Record<string, string[]> = {
  '/mine': ['app/', 'src/', 'scripts/', 'read'],
  '/mine/app': [],
  '/mine/src': ['shop/', 'shell/', 'web/'],
}
/** The requests under way, to be answered by the test. */
let answers: (() => void)[]
let browsing: FolderBrowsing

beforeEach(async () => {
  answers = []
  // An empty path is answered with /mine, which makes that the home folder. A path that FOLDERS
  // lacks is rejected with 'gone'.
  const listDirectory = (asked: string) =>
    new Promise<DirectoryListing>((resolve, reject) => {
      const path = asked || '/mine'
      const entries = FOLDERS[path]?.map(name => ({
        path: `${path}/${name.replace('/', '')}`,
        isDirectory: name.endsWith('/'),
      }))
      answers.push(() =>
        entries ? resolve({ path, entries } as DirectoryListing) : reject(new Error('gone')),
      )
    })
  // Says of any path that it is a folder, so a missing one fails only when it is listed.
  vi.stubGlobal('quilfen', { listDirectory, statPath: async () => ({ isDirectory: true }) })
  browsing = new FolderBrowsing()
  // The request is made during this call, so its answer can be given on the next line. Awaiting
  // first would never end.
  const opened = browsing.open('/mine/app')
  answers.shift()!()
  await opened
})

/**
 * A timer runs only after the pending promise callbacks, so what follows from an answer has
 * happened by then.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))
const allAnswered = async () => {
  // An answer can lead to another request, as when the text goes on below the folder just listed.
  while (answers.length > 0) {
    answers.shift()!()
    await settled()
  }
}
const text = () => browsing.store.getState().text
const rows = () => {
  const { folders, newFolder } = folderRows(browsing.store.getState())
  return [...folders.map(({ path }) => path), ...(newFolder ? [`new ${newFolder.name}`] : [])]
}

test('erasing a path goes up, and keeps what is typed before the answer', async () => {
  expect(text()).toBe('/mine/app/')
  browsing.type('/mine/a')
  browsing.type('/mine/s')
  expect(rows()).toEqual([])
  // Takes out however many requests the typing made, and answers them oldest first.
  for (const answer of answers.splice(0)) answer()
  await settled()
  expect(text()).toBe('/mine/s')
  expect(rows()).toEqual(['/mine/src', '/mine/scripts'])
})

test('Enter goes to a typed folder, also while the rows are still on their way', async () => {
  browsing.type('/mine/a')
  browsing.type('/mine/app')
  // Not awaited, since submit first waits for the listing that typing began, and that is answered
  // only on the next line.
  void browsing.submit()
  await allAnswered()
  expect(text()).toBe('/mine/app/')
})

test('a path is completed level by level, wherever it begins', async () => {
  void browsing.open('/mine')
  await allAnswered()
  // The order matters, as relative paths lead on from where earlier cases ended. Listing /mine/src
  // for 'src/sh' leaves the start at /mine, so 'src/shop' still fits; the absolute '/mine/src/w'
  // moves it to /mine/src, from where '../s' comes to /mine/s.
  for (const [typed, expected, chosen] of [
    ['src/sh', ['/mine/src/shop', '/mine/src/shell'], '/mine/src'],
    ['src/shop', ['/mine/src/shop'], '/mine/src/shop'],
    ['src/', ['/mine/src/shop', '/mine/src/shell', '/mine/src/web'], '/mine/src'],
    ['sr', ['/mine/src'], '/mine'],
    ['/mine/src/w', ['/mine/src/web'], '/mine/src'],
    ['../s', ['/mine/src', '/mine/scripts'], '/mine'],
    ['~/src/w', ['/mine/src/web'], '/mine/src'],
    ['missing/new', [], undefined],
  ] as const) {
    browsing.type(typed)
    await allAnswered()
    expect.soft(rows(), typed).toEqual(expected)
    expect.soft(chosenFolder(browsing.store.getState()), typed).toBe(chosen)
  }
})

test('Tab completes the active row, and then leaves the field', async () => {
  browsing.type('/mine/')
  answers.shift()!()
  await settled()
  // From no active row, one step up reaches the last of the three, scripts.
  browsing.moveActiveRow(-1)
  expect(browsing.complete()).toBe(true)
  expect(text()).toBe('/mine/scripts/')
  expect(browsing.complete()).toBe(false)
})

test('a new folder is offered for a free name only', async () => {
  browsing.type('/mine/')
  answers.shift()!()
  await settled()
  // The names lead on from /mine. There 'read' is a file, yet its name is taken too.
  for (const [typed, expected] of [
    ['srv', ['new srv']],
    ['read', []],
    ['a/b', []],
  ] as const) {
    browsing.type(typed)
    expect(rows()).toEqual(expected)
  }
})

test('only the newest request says how it went', async () => {
  void browsing.open('/missing')
  void browsing.open('/mine')
  // Answers /mine first and the older /missing after it, whose failure must then leave no trace.
  answers.pop()!()
  answers.pop()!()
  await settled()
  expect(browsing.store.getState()).toMatchObject({ phase: 'ready', error: null, text: '/mine/' })
  void browsing.open('/missing')
  answers.pop()!()
  await settled()
  expect(browsing.store.getState()).toMatchObject({ error: 'gone', listing: { path: '/mine' } })
})
