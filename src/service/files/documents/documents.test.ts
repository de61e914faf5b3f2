/*
 * Tests opening, reading and saving files through a client, against real files on the disk.
 * `serveFiles` lays out a folder from names and contents, where `-> ` makes a link and a trailing
 * slash a folder, and `readTree` gives the result back in the same form. Saves carry the revision
 * that was seen before. One that meets another state reports a conflict and a token, with which
 * the client can confirm the overwriting. Tests that need root, Linux or Python skip themselves
 * elsewhere.
 */
import { spawnSync } from 'node:child_process'
import { appendFileSync, chmodSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { readTree, shell } from '../../testing/files'
import { serveFiles } from '../../testing/serve-files'

const MIB = 1024 * 1024
const bytes = (text: string) => Buffer.from(text)

test('a file comes with what it is, and whether it can be edited', async () => {
  // Name, content and what is expected. Sizes sit just above a limit: 15 MiB + 1 is too large to
  // edit, 16 MiB + 1 too large to show. The NUL in `late-nul` comes after the 8000 bytes that
  // decide the type, so the file still counts as text but cannot be edited. In `a.ts` one line of
  // three ends in CRLF, which makes LF the usual ending.
  const cases: [string, string | Buffer, object][] = [
    ['a.ts', 'one\r\ntwo\nthree\n', { contentType: 'text/plain', editable: true, lineEnding: 'LF' }],
    ['a.MD', '\ufeff# a\r\n', { contentType: 'markdown', hasUtf8Bom: true, lineEnding: 'CRLF' }],
    ['empty', '', { editable: true, size: '0' }],
    ['latin', Buffer.from('für', 'latin1'), { contentType: 'text/plain', editable: false }],
    ['late-nul', `${'a'.repeat(9000)}\0`, { contentType: 'text/plain', editable: false }],
    ['long', 'é'.repeat(3 * MIB), { editable: true }],
    ['longer', 'a'.repeat(15 * MIB + 1), { editable: false }],
    ['a.png', '\0\0', { contentType: 'image/png', editable: false }],
    ['longest', 'a'.repeat(16 * MIB + 1), { revision: '', editable: false, size: String(16 * MIB + 1) }],
    ['a.mp4', 'film', { contentType: 'video/mp4', revision: '' }],
    ['a.json', 'a\0b', { contentType: 'application/octet-stream', revision: '' }],
  ]
  const { client, at, folder } = await serveFiles({ ...Object.fromEntries(cases), link: '-> a.ts' })
  for (const [name, written, expected] of cases) {
    const { content, ...file } = await client.openFile(at(name))
    // Soft, so that one wrong row does not hide the others.
    expect.soft(file, name).toMatchObject(expected)
    expect.soft(file.editableReason === '', name).toBe(file.editable)
    // A row that names `revision` is a file that is not read whole, so its content must be empty,
    // too.
    expect.soft(Buffer.from('revision' in expected ? '' : written).equals(content), name).toBe(true)
  }
  expect(await client.openFile(at('link'))).toMatchObject({
    logicalPath: at('link'),
    resolvedPath: at('a.ts'),
  })
  expect(await client.statPath(at('link'))).toMatchObject({ isSymlink: true, resolvedPath: at('a.ts') })

  // Asks without `openFile` of the client, to see a single answer. A text is read whole to judge
  // it, but no more than `maxBytes` of it may be sent.
  const startOf = async (name: string) =>
    (await client.read({ openFile: { path: at(name), maxBytes: 1 } }, 'fileContent')).content.length
  expect([await startOf('a.png'), await startOf('a.ts')]).toEqual([1, 1])

  const { revision } = await client.openFile(at('long'))
  // The revision is out of date now. A chunk must be refused, or the reader would join pieces of
  // two states.
  appendFileSync(at('long'), '!')
  const readFileChunk = { path: at('long'), revision, offset: 5, maxBytes: 5 }
  await expect(client.read({ readFileChunk }, 'fileChunk')).rejects.toMatchObject({ name: 'STALE_REVISION' })

  // Reading a pipe that nobody writes to would wait forever, and `/dev/zero` has no end. Both must
  // be refused before any reading.
  shell(folder, 'mkfifo pipe')
  for (const path of [at('pipe'), '/dev/zero']) {
    await expect(client.openFile(path)).rejects.toThrow('not a file')
    await expect(client.downloadFile(path, async () => {})).rejects.toThrow('not a file')
  }
  await expect(client.saveFile(at('pipe'), '', bytes(''))).rejects.toThrow('not a file')
})

test.each(['picture.png', 'log'])('a %s that is being written can be opened and read again', async name => {
  const { client, at } = await serveFiles({ [name]: 'a'.repeat(3 * MIB) })
  // Without a delay the timer fires about every millisecond, so the file keeps growing between the
  // two openings.
  const writing = setInterval(() => appendFileSync(at(name), 'a'))
  onTestFinished(() => clearInterval(writing))
  const { revision } = await client.openFile(at(name))
  expect((await client.openFile(at(name), revision)).content.length).toBeGreaterThan(3 * MIB)
})

test('a save overwrites only the state that was seen or confirmed', async () => {
  const { client, at, folder } = await serveFiles({ 'real/run': 'one', link: '-> real/run' })
  const path = at('link')
  // An unusual mode, so that a save that made the file anew with default rights would show below.
  chmodSync(path, 0o751)
  const opened = await client.openFile(path)
  // Both saves start from the same revision. Just one may win, although the texts are equal.
  const saves = await Promise.all(
    ['two', 'two'].map(text => client.saveFile(path, opened.revision, bytes(text))),
  )
  expect(saves.map(({ conflict }) => conflict).sort()).toEqual([false, true])
  const { revision } = saves.find(({ conflict }) => !conflict)!
  expect((await client.openFile(path)).revision).toBe(revision)
  expect(statSync(path).mode & 0o777).toBe(0o751)

  // Same length and same modification time as before, so size and time alone cannot reveal this
  // change.
  shell(folder, 'cp -p link ../times; printf TWO > link; touch -r ../times link')
  const first = await client.saveFile(path, revision, bytes('mine'))
  expect(first.conflict).toBe(true)
  // The first token stands for the state with `TWO`. It must not confirm the overwriting of a
  // state that came later.
  writeFileSync(path, 'newer')
  const second = await client.saveFile(path, revision, bytes('mine'), first.confirmationToken)
  expect(second.conflict).toBe(true)
  expect(readTree(folder)['real/run']).toBe('newer')
  await client.saveFile(path, revision, bytes('mine'), second.confirmationToken)
  expect(readTree(folder)).toEqual({ 'real/run': 'mine', link: '-> real/run' })

  // The link now leads nowhere. Once confirmed, the save has to bring back the folder as well as
  // the file.
  rmSync(at('real'), { recursive: true })
  const vanished = await client.saveFile(path, '', bytes('back'))
  expect(vanished.conflict).toBe(true)
  await client.saveFile(path, '', bytes('back'), vanished.confirmationToken)
  // Refused for its size, and the four bytes of `back` stay.
  await expect(client.saveFile(path, '', Buffer.alloc(16 * MIB))).rejects.toThrow('16 MiB')
  expect((await client.openFile(path)).size).toBe('4')
  expect(readTree(folder)).toEqual({ 'real/run': 'back', link: '-> real/run' })
})

test('a save changes nothing but the content, also under the file’s other names', async ({ skip }) => {
  const { client, at, folder } = await serveFiles({ noted: 'old', linked: 'old' })
  shell(folder, 'ln linked other')
  // Node.js has no functions for extended attributes, so Python sets and reads them.
  const attribute = (code: string) =>
    spawnSync('python3', ['-c', `import os; print(os.${code})`], { cwd: folder, encoding: 'utf8' })
  const hasNotes = attribute('setxattr("noted", "user.note", b"kept")').status === 0
  for (const name of ['noted', 'linked']) {
    const { revision } = await client.openFile(at(name))
    const saved = await client.saveFile(at(name), revision, bytes('newer'))
    expect(saved).toMatchObject({ conflict: false, revision: (await client.openFile(at(name))).revision })
  }
  expect(readTree(folder)).toEqual({ noted: 'newer', linked: 'newer', other: 'newer' })
  // Still two names for one file: the save wrote into it and did not put a new file in its place.
  expect(statSync(at('linked')).nlink).toBe(2)
  // Skips only here, so that the checks above run on every system.
  skip(!hasNotes, 'Only Linux with Python can note something at a file here.')
  expect(attribute('getxattr("noted", "user.note")').stdout).toBe("b'kept'\n")
})

test('a save by another account leaves a file its owner, also in a folder that is closed to it', async ({
  skip,
}) => {
  if (process.getuid!() !== 0) return skip('Only root can act as another account.')
  const { client, at, folder, service } = await serveFiles({ 'open/a': 'old', 'closed/a': 'old' })
  // Everyone may write to both files, but only the owner can add or replace names in `closed`. A
  // save there cannot rely on a new file beside the old one.
  shell(folder, `chmod -R a+rwX '${service.home}'; chmod 755 closed; chown 1 open/a`)
  const user = 65534
  // Changes the effective user only, so the process can become root again afterwards.
  process.seteuid!(user)
  onTestFinished(() => process.seteuid!(0))
  for (const path of [at('open/a'), at('closed/a')]) {
    const { revision } = await client.openFile(path)
    const saved = await client.saveFile(path, revision, bytes('newer'))
    expect(saved).toMatchObject({ conflict: false, revision: (await client.openFile(path)).revision })
  }
  // A file that was replaced by the other account's own would belong to 65534.
  expect([statSync(at('open/a')).uid, statSync(at('closed/a')).uid]).toEqual([1, 0])
  expect(readTree(folder)).toEqual({ 'open/a': 'newer', 'closed/a': 'newer' })
})

test('a full disk leaves the old file whole and no part of anything new', async ({ skip }) => {
  const { client, at, folder } = await serveFiles({ 'disk/': '', 'large/file': 'a'.repeat(MIB) })
  // Holds 64 KiB, so the 1 MiB of each attempt below cannot fit.
  const mount = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=64k', 'tmpfs', at('disk')])
  skip(mount.status !== 0, 'Only root on Linux can mount a small disk.')
  onTestFinished(() => void shell(folder, 'umount -l disk'))
  writeFileSync(at('disk/file'), 'old')

  const { revision } = await client.openFile(at('disk/file'))
  // The move goes to another disk and thus becomes a copy, which fails before any original is
  // removed.
  for (const attempt of [
    () => client.saveFile(at('disk/file'), revision, Buffer.alloc(MIB)),
    () => client.copyFile(at('large'), at('disk/new')),
    () => client.moveFile(at('large'), at('disk/new')),
    () => client.uploadFile(at('disk/new'), MIB, 0o644, async () => Buffer.alloc(MIB)),
  ]) {
    await expect(attempt()).rejects.toThrow('No space left on the disk')
    expect(readTree(at('disk'))).toEqual({ file: 'old' })
  }
  expect(statSync(at('large/file')).size).toBe(MIB)
})

test('a text does not go into the folder that a drive leaves behind', async ({ skip }) => {
  const { client, at, folder } = await serveFiles({ 'drive/': '' })
  const mount = () => spawnSync('mount', ['-t', 'tmpfs', 'tmpfs', at('drive')]).status === 0
  skip(!mount(), 'Only root on Linux can mount a drive.')
  const path = at('drive/notes/a')
  // Written to the mounted drive. The folder beneath it stays empty.
  shell(folder, 'mkdir drive/notes; echo old > drive/notes/a')
  const { revision } = await client.openFile(path)
  const saved = await client.saveFile(path, revision, bytes('new'))
  expect(saved).toMatchObject({ conflict: false, revision: (await client.openFile(path)).revision })

  shell(folder, 'umount drive')
  // The empty folder `drive` is still there, and a save that simply made missing folders would put
  // the text on the wrong disk.
  await expect(client.saveFile(path, saved.revision, bytes('newer'))).rejects.toThrow(
    'disk of this file is gone',
  )
  expect(readTree(folder)).toEqual({ 'drive/': '' })
  // A link may lead to another disk by now, or a mount have covered the same files.
  shell(folder, 'mkdir drive/notes; echo covered > drive/notes/a')
  // `b` does not exist and `path` holds a foreign text. Neither is written to without a
  // confirmation.
  for (const other of [at('b'), path])
    expect(await client.saveFile(other, saved.revision, bytes('newer'))).toMatchObject({ conflict: true })
  shell(folder, 'rm -r drive/notes')

  // The same place again, from which the file alone has gone.
  mount()
  onTestFinished(() => void shell(folder, 'umount drive'))
  // The new drive is empty, so the save is a conflict first, and the confirmed one makes `notes`
  // again.
  const { confirmationToken } = await client.saveFile(path, saved.revision, bytes('newer'))
  await client.saveFile(path, saved.revision, bytes('newer'), confirmationToken)
  expect(readTree(folder)).toEqual({ 'drive/notes/a': 'newer' })
})
