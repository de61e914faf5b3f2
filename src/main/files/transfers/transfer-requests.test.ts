/*
 * Runs the transfer requests against a real service and real files, with the dialogs, the desktop
 * and the channel to the page mocked. `openHub` builds it all and collects the newest state of
 * each transfer as a card. The tests set its `hooks` to step in while a connection is being made
 * or a transfer is half done, then compare folders, cards and failures.
 */
import { chmodSync, mkdirSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { transferPushes } from '../../../domain/channels/transfer-channels'
import type { FileTransferProgress } from '../../../domain/files/file-transfers'
import { FILE_CHUNK_BYTES } from '../../../infrastructure/service-client/piece-size'
import { readTree, writeTree } from '../../../service/testing/files'
import { serveFiles } from '../../../service/testing/serve-files'
import { push, pushNewest } from '../../../shell/channel'
import { openFile } from '../../../shell/desktop'
import { chooseTarget, question } from '../../../shell/front'
import { SharedConnections } from '../../machines/shared-connections'
import { standInWindow } from '../../testing/stand-in-window'
import { RunningBatches } from '../running-batches'
import { OpenedFileCache } from './opened-file-cache'
import { transferRequests } from './transfer-requests'

vi.mock('../../../shell/channel', () => ({ push: vi.fn(), pushNewest: vi.fn() }))
vi.mock('../../../shell/desktop', () => ({ openFile: vi.fn(), reveal: async () => {} }))
vi.mock('../../../shell/front', () => ({ chooseTarget: vi.fn(), question: vi.fn() }))

const DAY_MS = 24 * 60 * 60 * 1000
/**
 * One more than a piece holds, so the transfer takes at least two and can be caught between them.
 */
const LARGE = 'x'.repeat(FILE_CHUNK_BYTES + 1)
const LONGEST_NAME = 'n'.repeat(255)

/** A real service plays the remote machine, whose files lie in "files". This computer's lie in "local". */
async function openHub(tree: Record<string, string>) {
  vi.clearAllMocks()
  const files = await serveFiles(tree)
  const { service, client, at } = files
  const { caller } = standInWindow(1, 'a')
  const connections = new SharedConnections()
  // Reads `hooks`, which is declared further down. That works because nothing opens a transfer
  // before `openHub` has returned.
  const openFileTransfer = async () => {
    hooks.connecting()
    const own = await service.connect('a')
    return { client: own, close: () => own.close() }
  }
  // The last one activated is shown, so tests begin on "remote:a", and `leave` goes over to
  // "remote:b". Both use the same client.
  for (const key of ['remote:b', 'remote:a']) {
    connections.set({ key, client, identity: undefined as never, openFileTransfer })
    connections.activate(caller.window, key)
  }
  const root = join(service.home, 'cache')
  const cache = new OpenedFileCache(root)
  const requests = transferRequests(connections, cache, Promise.resolve([]), new RunningBatches())
  const cards = new Map<string, FileTransferProgress>()
  // Looked up at each call, so a test can put in its own function after the hub has been opened.
  const hooks = { connecting() {}, midway(_card: FileTransferProgress) {} }
  // A later report replaces the card of the same id but keeps its place in the map, so `cards()`
  // is in the order of the first reports.
  vi.mocked(pushNewest).mockImplementation((_page, _channel, id, value) => {
    const card = value as FileTransferProgress
    cards.set(id, card)
    const isMidway = card.transferredBytes > 0 && card.transferredBytes < card.totalBytes
    if (card.state === 'running' && isMidway) hooks.midway(card)
  })
  const local = (name: string) => join(service.home, 'local', name)
  mkdirSync(local(''))

  return {
    ...files,
    ...{ caller, requests, cache, root, hooks, local },
    cards: () => [...cards.values()],
    leave: () => connections.activate(caller.window, 'remote:b'),
    async open(name: string): Promise<string> {
      await requests.openPathInDefaultApplication(caller, at(name))
      // The last path opened by anyone since the mock was cleared. When this request has opened
      // nothing, it is an earlier path or an empty text.
      return vi.mocked(openFile).mock.lastCall?.[0] ?? ''
    },
  }
}

const textOf = (path: string) => readFileSync(path, 'utf8')

/** The disk's clock may not have moved since the sidecar was written. */
function edit(path: string, text: string): void {
  writeFileSync(path, text)
  // One second ahead, so the change shows in the time even where the size stays the same.
  utimesSync(path, new Date(), new Date(Date.now() + 1000))
}

test('an upload replaces nothing, ends at its first failure, and only its own page cancels it', async () => {
  const { caller, requests, folder, at, local, hooks, cards } = await openHub({ 'broken pipe': 'old' })
  writeTree(local(''), {
    empty: '',
    [LONGEST_NAME]: 'n',
    'broken pipe': 'new',
    large: LARGE,
    later: 'l',
    'folder/': '',
  })
  chmodSync(local('empty'), 0o750)
  // Being async, it turns a refusal that the handler throws at once into a rejection, which
  // `rejects` needs.
  const upload = async (...names: string[]) => requests.uploadLocalFiles(caller, folder, names.map(local))

  const shownBefore: string[] = []
  hooks.connecting = () => shownBefore.push(...cards().map(({ fileName }) => fileName))
  expect((await upload('empty', LONGEST_NAME)).uploadedPaths).toEqual([at('empty'), at(LONGEST_NAME)])
  // One name means two things: the first card was there before the connection was made, and the
  // second file used the same connection. A second connection would have added more names.
  expect(shownBefore).toEqual(['empty'])
  expect(statSync(at('empty')).mode & 0o777).toBe(0o750)
  await expect(upload('folder', 'later')).rejects.toThrow('Upload source is not a regular file: ')
  // The file's name reads like a lost connection, yet the failure must still be told as an
  // existing destination.
  await expect(upload('broken pipe', 'later')).rejects.toThrow(/^Destination already exists: /)
  const answers: unknown[] = []
  // Another window tries first and gets false, then the window that owns the upload gets true. The
  // third answer below is false because the upload has ended by then.
  hooks.midway = ({ id }) =>
    answers.push(...[standInWindow(2).caller, caller].map(from => requests.cancelFileTransfer(from, id)))
  await expect(upload('large', 'later')).rejects.toThrow('Upload canceled by the user.')

  expect([...answers, requests.cancelFileTransfer(caller, cards().at(-1)!.id)]).toEqual([false, true, false])
  expect(readTree(folder)).toEqual({ empty: '', [LONGEST_NAME]: 'n', 'broken pipe': 'old' })
  // There is no card for "folder", which is refused before one is made, nor for "later", which is
  // never reached.
  expect(cards().map(card => card.failureKind ?? card.state)).toEqual([
    'completed',
    'completed',
    'destination-exists',
    'canceled',
  ])
})

test('a download replaces its target only when it is whole, and never comes from another machine', async () => {
  const { caller, requests, at, local, hooks, leave, cards } = await openHub({ large: LARGE, small: 'new' })
  writeFileSync(local(LONGEST_NAME), 'old')
  vi.mocked(chooseTarget).mockResolvedValue(local(LONGEST_NAME))
  const download = async (name: string) => requests.downloadFileToLocal(caller, at(name))

  // Emptying the source halfway makes the download fail. The target must keep its old text, and no
  // draft may be left beside it.
  hooks.midway = () => writeFileSync(at('large'), '')
  await expect(download('large')).rejects.toThrow()
  expect(readTree(local(''))).toEqual({ [LONGEST_NAME]: 'old' })
  await download('small')
  expect(readTree(local(''))).toEqual({ [LONGEST_NAME]: 'new' })
  expect(cards().map(({ state }) => state)).toEqual(['failed', 'completed'])

  const whileChoosing = download('large')
  // Runs before the mocked dialog's answer is taken up, so the machine changes between the request
  // and the download.
  leave()
  await expect(whileChoosing).rejects.toThrow('The active machine changed.')
  expect(readTree(local(''))).toEqual({ [LONGEST_NAME]: 'new' })
})

test('a file is downloaded again only when it has changed, also behind a link or during its download', async () => {
  const tree = { 'ü (1).log': 'one', latest: '-> ü (1).log', '.quilfen-cache.json': 'own', large: LARGE }
  const { at, open, cards, hooks, leave } = await openHub({ ...tree, broken: '-> gone', 'folder/': '' })

  // Two requests for one file at the same time share a download, hence the single card. The space
  // and both parentheses of the name become underscores in the copy's name.
  const [copy] = await Promise.all([open('ü (1).log'), open('ü (1).log')])
  expect([basename(copy), textOf(copy), cards().length]).toEqual(['ü__1_.log', 'one', 1])
  expect(textOf(await open('latest'))).toBe('one')
  writeFileSync(at('ü (1).log'), 'one, two')
  expect(textOf(await open('latest'))).toBe('one, two')
  expect(textOf(await open('.quilfen-cache.json'))).toBe('own')

  // The text changes during the download but keeps its length. What was fetched must not pass for
  // the new version, so the next `open` has to fetch again and find capitals.
  hooks.midway = () => edit(at('large'), LARGE.toUpperCase())
  await open('large')
  hooks.midway = () => {}
  expect(textOf(await open('large')).slice(0, 3)).toBe('XXX')

  vi.mocked(openFile).mockClear()
  for (const name of ['gone', 'broken', 'folder']) await open(name)
  expect(question).toHaveBeenCalledTimes(3)
  // One more character makes the copy outdated. Otherwise nothing would be downloaded, and
  // `midway` would not be called.
  writeFileSync(at('large'), `${LARGE}x`)
  hooks.midway = leave
  await expect(open('large')).rejects.toThrow('The active machine changed.')
  expect(openFile).not.toHaveBeenCalled()
})

test('an edited copy outlives a newer download, a prune and the clearing of the cache', async () => {
  const { service, caller, requests, cache, root, at, open } = await openHub({
    'a.txt': '1',
    b: '',
    '.c': '',
  })
  const downloads = join(service.home, 'Downloads')
  edit(await open('a.txt'), 'first edit')
  // The remote file changes after its copy was edited, so the next `open` has to put a new copy in
  // place of the edited one, which moves to the downloads.
  writeFileSync(at('a.txt'), '22')
  const copy = await open('a.txt')
  expect(textOf(copy)).toBe('22')
  expect(push).toHaveBeenCalledExactlyOnceWith(1, transferPushes.onCopyRescued, join(downloads, 'a.txt'))

  edit(copy, 'second edit')
  // Lies beside the copy as another program's file would. It must neither keep the folder alive
  // nor turn up in the downloads.
  edit(join(dirname(copy), '.~lock'), '')
  await open('b')
  // The cache keeps copies for a day. A minute short of that both folders stay, and a minute past
  // it both go. The margin also covers the second that `edit` adds.
  await cache.prune(Date.now() + DAY_MS - 60_000, () => {})
  expect(readdirSync(root)).toHaveLength(2)
  await cache.prune(Date.now() + DAY_MS + 60_000, () => {})
  expect(readdirSync(root)).toEqual([])

  edit(await open('.c'), 'third edit')
  await requests.clearOpenedFileCache(caller)
  expect(readdirSync(root)).toEqual([])
  // "a.txt" was taken by the first edit, so the second one got another name instead of replacing
  // it.
  expect(readTree(downloads)).toEqual({
    'a.txt': 'first edit',
    'a copy.txt': 'second edit',
    '.c': 'third edit',
  })
})

test('files that are being opened are left alone by a prune', async () => {
  const { cache, open, hooks } = await openHub({ one: LARGE, two: LARGE })
  const prunes: Promise<void>[] = []
  hooks.midway = () => {
    // Two days ahead every copy counts as old, so nothing but being in use can save these two. One
    // prune is enough, though `midway` may be called for both files.
    if (prunes.length === 0) prunes.push(cache.prune(Date.now() + 2 * DAY_MS, () => {}))
  }
  await Promise.all([open('one'), open('two')])
  await Promise.all(prunes)
  // `statSync` would throw for a removed copy, and a shortened one would show in its size.
  const sizes = vi.mocked(openFile).mock.calls.map(([path]) => statSync(path).size)
  expect(sizes).toEqual([LARGE.length, LARGE.length])
})
