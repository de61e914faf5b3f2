/*
 * Runs a test service and asks it for folders over a client connection, comparing the answers with
 * what the tests have put on the disk. The first test goes through order, links, path spelling,
 * the home as default and refusals. The other two deal with names: one spelled in two Unicode
 * forms, one that is no valid UTF-8.
 */
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { serveFiles } from '../testing/serve-files'
import { startTestService } from '../testing/test-service'

test('a folder lists its folders first, then files, in natural order', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const folder = join(service.home, 'things')
  // Doubled slashes, `x/..` and the last slash all drop out, which leaves `things` in the home.
  // The next call therefore meets an existing folder.
  await client.createDirectory(`${service.home}//x/../things/`)
  await expect(client.createDirectory(folder)).rejects.toThrow(`Destination already exists: ${folder}`)
  for (const name of ['file 10', 'file 9', 'Über']) writeFileSync(join(folder, name), '12345')
  mkdirSync(join(folder, 'sub'))
  symlinkSync('sub', join(folder, 'link'))
  symlinkSync('nowhere', join(folder, 'broken'))

  const { path, entries } = await client.listDirectory(`${folder}/./`)
  expect(path).toBe(folder)
  expect(entries.map(({ name, isDirectory }) => (isDirectory ? `${name}/` : name))).toEqual([
    'link/',
    'sub/',
    'broken',
    'file 9',
    'file 10',
    'Über',
  ])
  // First although it is a link: it leads to a folder, and `link` sorts before `sub`. `broken`
  // leads nowhere and counts as a file.
  expect(entries[0]).toMatchObject({ path: `${folder}/link`, isSymlink: true, symlinkTarget: 'sub' })
  expect(await client.statPath(`${folder}/file 9`)).toMatchObject({ size: '5', isSymlink: false })
  expect((await client.listDirectory('')).path).toBe(service.home)

  const missing = join(service.home, 'missing')
  await expect(client.listDirectory(missing)).rejects.toThrow(`No such file or directory: ${missing}`)
  await expect(client.listDirectory('relative')).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })
})

test('a Mac’s files have the names that people type, however its disk spells them', async () => {
  const { client, at, folder } = await serveFiles({ 'U\u0308bung': '' })
  // Where the disk tells the two spellings apart, a link adds the composed one. The folder then
  // holds two entries that have to come out as one.
  if (!existsSync(at('Übung'))) symlinkSync('U\u0308bung', at('Übung'))
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin')
  const { entries } = await client.listDirectory(folder).finally(() => platform.mockRestore())
  expect(entries.map(({ path }) => path)).toEqual([at('Übung')])
})

test.skipIf(process.platform === 'darwin')(
  'a name that is not valid text is listed all the same',
  async () => {
    const { client, at, folder } = await serveFiles()
    // In Latin-1 the ü is a single byte, which is not valid UTF-8, so the name is read back with
    // U+FFFD in its place.
    writeFileSync(Buffer.from(at('für'), 'latin1'), '')
    expect((await client.listDirectory(folder)).entries).toMatchObject([{ name: 'f\ufffdr' }])
  },
)
