/*
 * Checks the storage copy, the placing of received files and the snapshot format by running the
 * real functions on small inputs. The two storage tests work on temporary folders on the disk,
 * which go again when each test finishes. The snapshot test stays in memory: it writes and reads
 * one full snapshot, then feeds in partly and wholly damaged ones.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Cookie } from '../../shell/cookie'
import { readSnapshot, writeSnapshot } from './sign-in-snapshot'
import { copyStorage, placeStorage } from './site-storage'

/**
 * A string becomes the content of the file, a number its size in bytes.
 */
function storageFolder(files: Record<string, string | number> = {}): string {
  const root = mkdtempSync(join(tmpdir(), 'quillfen-storage-'))
  onTestFinished(() => rmSync(root, { recursive: true }))
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(root, path)), { recursive: true })
    writeFileSync(join(root, path), String(content))
    // Takes no space on the disk.
    if (typeof content === 'number') truncateSync(join(root, path), content)
  }
  return root
}

test('databases travel whole or not at all', async () => {
  const root = storageFolder({
    'Local Storage/leveldb/CURRENT': 'local',
    'Local Storage/leveldb/LOCK': '',
    'IndexedDB/https_a.test_0.indexeddb.leveldb/CURRENT': 'a',
    'IndexedDB/https_a.test_0.indexeddb.blob/1/00/2': 97 * 1024 * 1024,
    'IndexedDB/https_b.test_0.indexeddb.leveldb/CURRENT': 'b',
    'Service Worker/CacheStorage/1': 'never',
  })
  // A directory entry for a link counts as neither file nor folder, so listFiles passes over it.
  symlinkSync('/etc/passwd', join(root, 'IndexedDB/link'))
  const { files, omitted } = await copyStorage(root)
  // The blob of 97 MiB is over the limit of 96 MiB and takes the small CURRENT of the same
  // database with it. The database after it still fits.
  expect([...files.keys()]).toEqual([
    'Local Storage/leveldb/CURRENT',
    'IndexedDB/https_b.test_0.indexeddb.leveldb/CURRENT',
  ])
  // Two of four listed files were taken. LOCK and the service worker's file are never listed, so
  // they alone would not set this.
  expect(omitted).toBe(true)
})

test('what another computer has written ends in the two storage folders or nowhere', async () => {
  // One level down, so that a path leading out of the root would still end in the temporary
  // folder.
  const root = join(storageFolder(), 'partition')
  const paths = [
    'Local Storage/leveldb/CURRENT',
    '../outside',
    'Local Storage/../../outside',
    'Local Storage/../Cookies',
    'Local Storage',
    join(root, '../outside'),
  ]
  await placeStorage(root, new Map(paths.map(path => [path, Buffer.from('x')])))
  expect(readdirSync(root, { recursive: true }).sort()).toEqual([
    'Local Storage',
    'Local Storage/leveldb',
    'Local Storage/leveldb/CURRENT',
  ])
  expect(existsSync(join(root, '../outside'))).toBe(false)
})

test('sign-ins come back as they were written', async () => {
  const common = { value: 'é=1', path: '/', secure: true, httpOnly: false }
  const cookies: Cookie[] = [
    { ...common, name: 'own', domain: 'a.test', sameSite: 'None' },
    { ...common, name: 'wide', domain: '.a.test', expires: 2_000_000_000.5 },
    {
      ...common,
      name: 'framed',
      domain: 'b.test',
      partitionKey: { topLevelSite: 'https://a.test', hasCrossSiteAncestor: true },
    },
  ]
  // Bytes that are not valid UTF-8, a path with quotes and an empty file each have to survive the
  // JSON.
  const storage = new Map([
    ['Local Storage/leveldb/000003.log', Buffer.from([0, 255, 10])],
    ['IndexedDB/"odd"', Buffer.alloc(0)],
  ])
  const written = await writeSnapshot({ cookies, storage, storageOmitted: true })
  expect(await readSnapshot(written)).toEqual({ cookies, storage, storageOmitted: true })

  // A cookie without a domain, a null and a file that is not a string are dropped one by one,
  // without an error.
  const partial = { version: 1, cookies: [{ name: 'x', path: '/' }, null], storage: { a: 1 } }
  const empty = { cookies: [], storage: new Map(), storageOmitted: false }
  expect(await readSnapshot(Buffer.from(JSON.stringify(partial)))).toEqual(empty)
  // readCookie would just drop these empty arrays, so only the limit on values can refuse them.
  const endless = Array(250_001).fill([])
  for (const damage of [{ version: 2 }, { cookies: {} }, { storage: [] }, { cookies: endless }]) {
    const content = Buffer.from(JSON.stringify({ ...partial, ...damage }))
    await expect(readSnapshot(content)).rejects.toThrow("The machine's sign-in snapshot is damaged.")
  }
})
