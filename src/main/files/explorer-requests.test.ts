import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { link, mkdir, symlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { FileOperation } from '../../domain/files/file-operations'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { readTree, shell, writeTree } from '../../service/testing/files'
import { serveFiles } from '../../service/testing/serve-files'
import { SharedConnections } from '../machines/shared-connections'
import { standInWindow } from '../testing/stand-in-window'
import { explorerRequests } from './explorer-requests'
import { runFileOperations } from './run-file-operations'
import { RunningBatches } from './running-batches'
import { downloadFileEntries } from './transfers/download-entries'
import { OpenedFileCache } from './transfers/opened-file-cache'
import { removeCopiesAtStart } from './transfers/remove-copies-at-start'

vi.mock('node:fs/promises', async original => {
  const real = await original<typeof import('node:fs/promises')>()
  return { ...real, link: vi.fn(real.link), mkdir: vi.fn(real.mkdir), symlink: vi.fn(real.symlink) }
})

const NEVER = new AbortController().signal
const refuse = async () => Promise.reject(new Error('Refused'))

async function openHub(tree: Record<string, string>) {
  const files = await serveFiles(tree)
  const connections = new SharedConnections()
  const window = standInWindow(1)
  const show = (key: string, client: ServiceClient) => {
    connections.set({ key, client, identity: undefined as never })
    connections.activate(window.caller.window, key)
  }
  show('local', files.client)
  return {
    ...files,
    window,
    show,
    requests: explorerRequests(connections, join(files.service.home, 'dragged'), new RunningBatches()),
  }
}

test('a batch goes on past a failure, stays on its machine, and trashes no more than it names', async () => {
  const { at, folder, service, window, show, requests } = await openHub({ 'a*.txt': '1', 'ab.txt': '2' })
  const operations: FileOperation[] = [
    { kind: 'trash', path: at('a*.txt') },
    { kind: 'trash', path: at('missing') },
    { kind: 'create-directory', path: at('new') },
    { kind: 'copy', path: at('ab.txt'), destination: at('new/b') },
  ]
  const running = requests.runFileOperations(window.caller, 'id', operations)
  expect(() => requests.runFileOperations(window.caller, 'id', operations)).toThrow(
    'Invalid file operations.',
  )
  show('remote:other', { on() {} } as unknown as ServiceClient)

  expect((await running).map(({ error }) => error !== undefined)).toEqual([false, true, false, false])
  expect(readTree(folder)).toEqual({ 'ab.txt': '2', 'new/b': '2' })
  expect(Object.values(readTree(join(service.home, '.local/share/Trash/files')))).toEqual(['1'])
  expect(() => requests.runFileOperations(window.caller, 'id', operations)).toThrow(
    'The window shows another machine now, so this was not done.',
  )
  const other = { ...window.caller, machineId: 'other' }
  expect(() => requests.runFileOperations(other, 'id', operations)).toThrow('Remote machines have no Trash.')
})

test('only its own page cancels a batch, after the operation under way', async () => {
  const { at, window, requests } = await openHub({})
  const outcomes = async (id: string, cancel: () => void) => {
    const operations = [1, 2, 3].map(number => ({ kind: 'create-file', path: at(id + number) }))
    const running = requests.runFileOperations(window.caller, id, operations)
    cancel()
    return (await running).map(({ error, canceled }) => error ?? (canceled ? 'not started' : 'done')).join()
  }
  const stopped = 'done,not started,not started'
  expect(await outcomes('a', () => requests.cancelFileOperations(standInWindow(2).caller, 'a'))).toBe(
    'done,done,done',
  )
  expect(await outcomes('b', () => requests.cancelFileOperations(window.caller, 'b'))).toBe(stopped)
  expect(await outcomes('c', window.close)).toBe(stopped)
})

test.each(['move', 'copy'] as const)('a %s replaces as a whole or not at all', async kind => {
  const before = { 'from/x': 'new', 'to/x': 'old' }
  const { at, client, folder } = await serveFiles(before)
  const pair = (source: string, removal: 'trash' | 'delete'): FileOperation[] => [
    { kind: removal, path: at('to/x') },
    { kind, path: at(source), destination: at('to/x') },
  ]

  expect(await runFileOperations(client, pair('from/x', 'trash'), NEVER, refuse)).toMatchObject([
    { error: 'Refused' },
    { canceled: true },
  ])
  expect(await runFileOperations(client, pair('gone', 'delete'), NEVER, refuse)).toMatchObject([
    { canceled: true },
    { error: expect.stringContaining('No such file') },
  ])
  expect(readTree(folder)).toEqual(before)

  const canceling = new AbortController()
  const running = runFileOperations(client, pair('from/x', 'delete'), canceling.signal, refuse)
  canceling.abort()
  await running
  expect(readTree(folder)).toEqual({ ...(kind === 'copy' ? before : { 'from/': '' }), 'to/x': 'new' })
})

test('a moved entry that cannot go back is kept, and its place is told', async () => {
  const { at, client } = await serveFiles({ x: 'new', 'to/x': 'old' })
  const takeSourceName = () => {
    writeFileSync(at('x'), 'newer')
    return refuse()
  }
  const pair: FileOperation[] = [
    { kind: 'trash', path: at('to/x') },
    { kind: 'move', path: at('x'), destination: at('to/x') },
  ]
  const [, moved] = await runFileOperations(client, pair, NEVER, takeSourceName)
  const hidden = readdirSync(at('to')).find(name => name !== 'x')!
  expect(readTree(at('to'))).toEqual({ [hidden]: 'new', x: 'old' })
  expect(moved!.error).toContain(at(`to/${hidden}`))
})

test('a replacing move whose answer is lost tells where to look', async () => {
  const { at, client } = await serveFiles({ x: 'new', 'to/x': 'old' })
  const { moveFile } = client
  client.moveFile = async (source, destination) => {
    await moveFile(source, destination)
    client.close()
    return refuse()
  }
  const pair: FileOperation[] = [
    { kind: 'delete', path: at('to/x') },
    { kind: 'move', path: at('x'), destination: at('to/x') },
  ]
  const [, moved] = await runFileOperations(client, pair, NEVER, refuse)
  expect(readFileSync(moved!.error!.split('left at ')[1]!, 'utf8')).toBe('new')
})

test('a download publishes whole entries, keeps links, and replaces nothing', async () => {
  const tree = {
    'd/sub/empty': '',
    'd/link': '-> ../secret',
    'd/f': 'text',
    secret: 's',
    'b/secret': 't',
    usb: 'u',
  }
  const { at, client } = await serveFiles(tree)
  const folder = at('b/target')
  mkdirSync(folder)
  const download = async (names: string[], more: object = {}) => {
    const whole = { client, sourceIsLocal: true, folder, signal: NEVER, onProgress() {}, ...more }
    return (await downloadFileEntries(names.map(at), whole)).results.map(({ error }) => error)
  }

  const lying = {
    ...client,
    listDirectory: async (path: string) => ({ path, entries: [{ name: 'a/b', path: `${path}/a/b` }] }),
  }
  expect(await download(['d'], { client: lying })).toEqual([
    'Invalid directory entry returned by the machine.',
  ])
  const canceling = new AbortController()
  expect(
    await download(['d', 'secret'], { signal: canceling.signal, onProgress: () => canceling.abort() }),
  ).toEqual(['Download canceled.', 'Download canceled.'])
  expect(readdirSync(folder)).toEqual([])

  expect(await download(['d', 'secret', 'b/secret', 'b'])).toEqual([
    undefined,
    undefined,
    'Destination already exists: secret',
    'A folder cannot be exported inside itself.',
  ])
  vi.mocked(link).mockRejectedValueOnce(Object.assign(new Error('EPERM'), { code: 'EPERM' }))
  await download(['usb'])
  const { 'b/secret': _, ...expected } = tree
  expect(readTree(folder)).toEqual(expected)
})

test('a disk that takes no links, and not every name or size, gets all the rest of a folder', async () => {
  const { at, client } = await serveFiles({
    'd/a:b/f': '',
    'd/a\\b': '',
    'd/f': 'text',
    'd/film': 'long',
    'd/in/link': '-> ../f',
    'usb/': '',
  })
  const refusal = Object.assign(new Error('EPERM'), { code: 'EPERM' })
  vi.mocked(symlink).mockRejectedValueOnce(refusal)
  const makeFolder = vi.mocked(mkdir).getMockImplementation()!
  vi.mocked(mkdir).mockImplementation(async (path, options) => {
    if (basename(String(path)) === 'a:b') throw Object.assign(new Error('ENOENT'), { code: 'ENOENT', path })
    return makeFolder(path, options)
  })
  const { downloadFile } = client
  client.downloadFile = async (path, write, onProgress) => {
    await downloadFile(path, write, onProgress)
    if (path === at('d/film')) throw Object.assign(new Error('EFBIG'), { code: 'EFBIG' })
  }
  const target = { folder: at('usb'), sourceIsLocal: true, signal: NEVER, onProgress() {} }
  const { results } = await downloadFileEntries([at('d')], { client, ...target })
  expect(results).toMatchObject([
    { localPath: at('usb/d'), leftOut: ['d/a:b', 'd/in/link', 'd/film'].map(at) },
  ])
  expect(readTree(at('usb'))).toEqual({ 'd/a\\b': '', 'd/f': 'text', 'd/in/': '' })
})

test('a copy from a server has the links that stay inside, and nothing that the others lead to', async () => {
  const { at, client, folder, window, show, requests } = await openHub({
    secret: 's',
    latest: '-> secret',
    'd/f': 'text',
    'd/deep/in': '-> ../f',
    'd/deep/top': '-> ..',
    'd/detour': '-> ../d/deep',
    'd/out': '-> ../secret',
    'd/broken': '-> ../gone',
    'd/device': '-> /dev/null',
    'd/around': '-> ../../..',
    'd/chain': '-> deep/top/../secret',
    'd/other': '-> ../e',
    'e/f': 'e',
  })
  shell(folder, 'mkfifo d/pipe')
  show('remote:a', client)
  const caller = { ...window.caller, machineId: 'a' }
  const copies = await requests.prepareFilesDrag(caller, [at('latest'), at('d')])
  const kept = { f: 'text', 'deep/in': '-> ../f', 'deep/top': '-> ..', detour: '-> deep' }
  expect([readFileSync(copies[0]!, 'utf8'), readTree(copies[1]!)]).toEqual(['s', kept])

  const target = { folder: at('e'), sourceIsLocal: false, signal: NEVER, onProgress() {} }
  const { results } = await downloadFileEntries([at('latest'), at('d')], { client, ...target })
  const leftOut = ['around', 'other', 'broken', 'chain', 'device', 'out', 'pipe'].map(name => at(`d/${name}`))
  expect(results).toMatchObject([{ leftOut: [] }, { leftOut: leftOut }])
  // All that the folder holds may have been selected in place of the folder.
  const [out, pipe] = [at('d/out'), at('d/pipe')]
  const several = await downloadFileEntries([at('secret'), out, pipe], { client, ...target })
  expect(several.results).toEqual([
    expect.objectContaining({ leftOut: [] }),
    { path: out, leftOut: [out] },
    { path: pipe, leftOut: [pipe] },
  ])
  const alone = await downloadFileEntries([pipe], { client, ...target })
  expect(alone.results).toMatchObject([{ error: expect.stringContaining('not a file') }])
})

test('a copy that another program has edited after a drag outlives the next start of the application', async () => {
  const tree = { a: '1', '.env': '1', same: '1', 'd/in/f': '1', 'd/g': '1' }
  const { at, client, service, window, show, requests } = await openHub(tree)
  show('remote:a', client)
  const names = ['a', '.env', 'same', 'd']
  const copies = await requests.prepareFilesDrag({ ...window.caller, machineId: 'a' }, names.map(at))
  const folder = dirname(copies[0]!)
  for (const name of ['a', '.env', 'd/in/f', 'saved as', '.~lock']) {
    writeFileSync(join(folder, name), 'edited')
    utimesSync(join(folder, name), new Date(), new Date(Date.now() + 1000))
  }
  utimesSync(folder, 0, 0)
  const downloads = join(service.home, 'Downloads')
  writeTree(downloads, { 'd/': '' })

  const openedFiles = new OpenedFileCache(join(service.home, 'opened'))
  const rescued = await removeCopiesAtStart(openedFiles, dirname(folder))
  expect(readdirSync(dirname(folder))).toEqual([])
  expect(rescued.map(path => basename(path)).sort()).toEqual(['.env', 'a', 'd copy', 'saved as'])
  expect(readTree(downloads)).toEqual({
    a: 'edited',
    '.env': 'edited',
    'd/': '',
    'd copy/in/f': 'edited',
    'd copy/g': '1',
    'saved as': 'edited',
  })
})

test('what one window drags, another one gets only on the same machine', async () => {
  const { window, requests } = await openHub({})
  const id = crypto.randomUUID()
  requests.holdDraggedPaths(window.caller, id, ['/a'])
  const other = standInWindow(2).caller
  expect(requests.readDraggedPaths({ ...other, machineId: window.caller.machineId }, id)).toEqual(['/a'])
  expect(requests.readDraggedPaths({ ...other, machineId: 'other' }, id)).toEqual([])
})
