/*
 * Creates, copies, moves and deletes through a client of a running service, on real folders, and
 * then compares whole trees, so that a leftover draft or a lost file shows as well. Two tests
 * reach below the client, to `copyTree` and `Drafts`, because they need to step in at a moment
 * that no request offers. Tests that depend on a second disk, on strace or on a mount skip
 * themselves where the machine has none.
 */
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { readTree, shell, writeTree } from '../../testing/files'
import { refuseCalls } from '../../testing/refuse-calls'
import { serveFiles } from '../../testing/serve-files'
import { Drafts } from '../drafts'
import { copyTree, removeOriginals } from './trees'

/**
 * A name that ends in a slash is an empty folder, and an arrow stands for a link with its target.
 */
const TREE = { 'sub/run': 'x', 'empty/': '', link: '-> sub', broken: '-> nowhere' }

test('nothing is replaced, and what fails leaves no trace', async () => {
  const tree = {
    file: 'a',
    other: 'b',
    'folder/in': 'c',
    'empty/': '',
    broken: '-> nowhere',
    way: '-> folder',
  }
  const { client, at, folder } = await serveFiles(tree)
  // A plain rename would silently replace a file, or an empty folder by another folder. A check
  // that follows links would take the broken one for a free name.
  for (const taken of ['other', 'empty', 'broken'].map(at)) {
    const refusal = { name: 'EEXIST', message: `Destination already exists: ${taken}` }
    await expect(client.createFile(taken)).rejects.toMatchObject(refusal)
    for (const source of ['file', 'folder', 'way'].map(at)) {
      await expect(client.moveFile(source, taken)).rejects.toMatchObject(refusal)
      await expect(client.copyFile(source, taken)).rejects.toMatchObject(refusal)
    }
  }
  for (const change of [client.moveFile, client.copyFile]) {
    // The link `way` leads back into `folder`, which the two paths alone do not tell.
    await expect(change(at('folder'), at('way/inside'))).rejects.toThrow('inside itself')
    await expect(change(at('gone'), at('new'))).rejects.toThrow(`No such file or directory: ${at('gone')}`)
    await expect(change(at('file'), at('gone/new'))).rejects.toThrow(`directory: ${at('gone/new')}`)
  }
  shell(folder, 'mkfifo folder/pipe')
  await expect(client.copyFile(at('folder/pipe'), at('new'))).rejects.toThrow('not a file')
  // A copy that failed halfway would have left `new` behind.
  expect(readTree(folder)).toEqual({ ...tree, 'folder/pipe': 'no file' })
})

test('of several that want one name at once, one gets it', async () => {
  const { client, at, folder } = await serveFiles({ a: 'a', b: 'b', 'c/in': 'c', d: '-> a' })
  // Two files, a folder and a link, since a rename treats each kind differently.
  const moves = await Promise.allSettled([...'abcd'].map(name => client.moveFile(at(name), at('wanted'))))
  expect(moves.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  // Which one wins is open, so only the contents are compared: the losers must still be there,
  // whole.
  expect(Object.values(readTree(folder)).sort()).toEqual(['-> a', 'a', 'b', 'c'])
})

test('trees are copied, moved and deleted with their links as links', async () => {
  const { client, at, folder } = await serveFiles()
  writeTree(at('one'), TREE)
  shell(folder, 'chmod 750 one/sub one/sub/run; touch -t 200101010000 one/sub/run; mkfifo one/sub/pipe')
  // Inside a tree the pipe is passed over, though a copy of the pipe alone is refused.
  await client.copyFile(at('one'), at('two'))
  await client.deleteFile(at('one/sub/pipe'))
  // Where a disk ignores case, the new name already exists: it is the folder itself.
  await client.moveFile(at('two'), at('Two'))
  expect(readTree(at('Two'))).toEqual(TREE)
  const { mode, mtimeMs } = statSync(at('one/sub/run'))
  expect(statSync(at('Two/sub/run'))).toMatchObject({ mode, mtimeMs })
  // The mask drops the bits for the kind of file and leaves the permissions.
  expect(statSync(at('Two/sub')).mode & 0o777).toBe(0o750)

  // From here on a link leads out of the tree, and whoever followed it would copy or delete `one`.
  symlinkSync(at('one'), at('Two/outward'))
  await client.moveFile(at('Two/outward'), at('link'))
  await client.copyFile(at('link'), at('Two/outward'))
  // With a slash at its end the path means the folder behind the link, yet only the link may go.
  await client.deleteFile(`${at('link')}/`)
  await client.deleteFile(at('Two'))
  expect(shell(folder, 'ls -A')).toBe('one\n')
  expect(readTree(at('one'))).toEqual(TREE)
})

test('a copy takes no more of the disk than its original', async () => {
  const { client, at, folder } = await serveFiles({ 'tree/disk': 'start' })
  // The file has text at its start and after 100 MiB, and holes between and behind: 200 MiB long,
  // with hardly a block in use.
  shell(folder, 'truncate -s 100M tree/disk; echo middle >> tree/disk; truncate -s 200M tree/disk')
  shell(folder, 'chmod 666 tree/disk')
  await client.copyFile(at('tree'), at('copy'))
  shell(folder, 'cmp tree/disk copy/disk')
  const { mode, size, blocks } = statSync(at('copy/disk'))
  // The usual umask would turn 666 into 644, so the mode has to be set after the file is created.
  // The leading 100 marks a regular file.
  expect({ mode, size }).toEqual({ mode: 0o100666, size: 200 * 1024 * 1024 })
  // Blocks are counted in units of 512 bytes, whatever the disk uses.
  expect(blocks * 512).toBeLessThan(1024 * 1024)
})

test('the home folder is not deleted under any name', async () => {
  const { client, at, service } = await serveFiles({ up: '-> ../..' })
  // For a home of `/tmp/h` this is `up/h`: the link climbs to `/tmp`, and the rest comes down
  // again.
  const linked = at(`up${service.home.slice(dirname(service.home).length)}`)
  for (const path of [service.home, `${at('..')}//.`, linked]) {
    await expect(client.deleteFile(path)).rejects.toThrow('cannot be deleted')
  }
})

test('a move to another disk takes everything along but sockets, which need no copy', async ({ skip }) => {
  skip(!existsSync('/dev/shm'), 'This machine has no second disk in memory.')
  const { client, at, folder } = await serveFiles({ file: 'a' })
  const disk = mkdtempSync('/dev/shm/q-')
  onTestFinished(() => rmSync(disk, { recursive: true }))
  writeTree(at('tree'), TREE)
  // The byte ff occurs in no UTF-8 text, so a name that went through a string would come out
  // changed.
  writeFileSync(Buffer.from(at('tree/no text \xff'), 'latin1'), '')
  // Taken before the socket and the pipe exist, so this is also what the other disk should hold in
  // the end.
  const before = shell(folder, 'find . | sort')
  const server = createServer().listen(at('tree/sub/socket'))
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  shell(folder, 'mkfifo tree/pipe')
  // Unlike a copy, a move may not pass over the pipe, as it would be lost with the originals.
  await expect(client.moveFile(at('tree'), `${disk}/tree`)).rejects.toThrow(`not a file: ${at('tree/pipe')}`)
  await client.deleteFile(at('tree/pipe'))
  // As if the disks had needed a minute for each.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 60_000 })
  onTestFinished(() => void vi.useRealTimers())
  for (const name of ['file', 'tree']) await client.moveFile(at(name), `${disk}/${name}`)
  expect(shell(disk, 'find . | sort')).toBe(before)
  // The socket was not copied, but it goes with the originals, or its folder would remain.
  expect(readTree(folder)).toEqual({})
})

test('a disk that refuses modes gets copies all the same', async ({ skip }) => {
  const tree = { 'tree/large': 'a'.repeat(3_000_000), 'tree/empty': '' }
  const { client, at } = await serveFiles(tree)
  // Refused only from here on, when the tree has been written.
  skip(!(await refuseCalls(process.pid, 'fchmod')), 'Only strace can refuse modes here.')
  await client.copyFile(at('tree'), at('copy'))
  expect(readTree(at('copy'))).toEqual(readTree(at('tree')))
})

test('what is written behind the back of such a move stays where it is', async () => {
  const { at } = await serveFiles({ 'old/same': 'a', 'old/changed': 'b' })
  // Called directly, so that the test can write between the copy and the removal of the originals.
  const originals = copyTree(at('old'), at('new'), Number.POSITIVE_INFINITY)
  writeTree(at('old'), { changed: 'later', added: 'c' })
  removeOriginals(originals)
  // Only `same` is gone. A folder with something left in it stays too.
  expect(readTree(at('old'))).toEqual({ changed: 'later', added: 'c' })
})

test('a tree that cannot be deleted as a whole loses nothing', async ({ skip }) => {
  // One file sorts before the locked folder and one after it, so deleting piece by piece would
  // lose one of them in either order.
  const tree = { 'tree/a': 'a', 'tree/kept/b': 'b', 'tree/z': 'z' }
  const { client, at, folder } = await serveFiles(tree)
  // No mode stops root.
  const [lock, unlock] =
    process.getuid!() === 0 ? ['mount --bind kept kept', 'umount kept'] : ['chmod 555 kept', 'chmod 755 kept']
  skip(spawnSync('sh', ['-c', lock], { cwd: at('tree') }).status !== 0, 'Root cannot mount anything here.')
  onTestFinished(() => void shell(at('tree'), unlock))
  await expect(client.deleteFile(at('tree'))).rejects.toThrow(at('tree/kept'))
  // Everything is back under its old name, also what could have been deleted.
  expect(readTree(folder)).toEqual(tree)
})

test('the next start removes the drafts of a killed service, and nothing else that is hidden', async () => {
  const tree = { '.quilfen-0123456789ab': 'of another' }
  const { service, client, at, folder } = await serveFiles(tree)
  // The file is named like a draft, but this service has no note of it: it is listed, and must
  // survive.
  expect((await client.listDirectory(folder)).entries).toHaveLength(1)
  const notes = join(service.paths.state, 'drafts')
  await service.restart(async () => {
    const drafts = new Drafts(notes)
    writeFileSync((await drafts.beside(at('saved'))).path, 'half')
    // The link leads to the folder under test, which a removal that followed it would empty.
    writeTree((await drafts.beside(at('copied'))).path, { ...TREE, outward: `-> ${folder}` })
  })
  // The service may answer before it has finished clearing, hence the polling.
  await expect.poll(() => readdirSync(notes)).toEqual([])
  expect(readTree(folder)).toEqual(tree)
})
