/*
 * Runs one scenario twice over a served file tree, first with staging that reads the disk
 * directly, then with staging that fetches through a client connection. Both runs check contents,
 * permissions, cleanup and refusals. The local run ends after the application's own folder is
 * refused. The other goes on to the size limit, a stop in mid-download and the sweep of old
 * batches, and depends on each step leaving the browser's folder empty for the next.
 */
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { serveFiles } from '../../service/testing/serve-files'
import { createBrowserUploadStaging } from './browser-upload-staging'
import { sweepBrowserUploads } from './sweep-browser-uploads'

/**
 * `vi.mock` is moved above the imports, so the mock it returns has to be created up there too.
 */
const pushed = vi.hoisted(() => vi.fn())
vi.mock('../../shell/channel', () => ({ pushNewest: pushed }))

/**
 * One-byte characters, so the string's length is also the file's size.
 */
const LARGE = 'x'.repeat(12 * 1024 * 1024)

test.each(['this computer', 'another machine'])(
  'files of %s reach a page, and keys never do',
  async place => {
    const { service, at } = await serveFiles({
      'a/file.txt': 'one',
      'b/file.txt': LARGE,
      '.ssh/id': 'key',
    })
    // `harmless/id` has nothing suspicious in its name. Only following the link shows that it is
    // `.ssh/id`.
    symlinkSync(at('.ssh'), at('harmless'))
    symlinkSync(at('a/file.txt'), at('renamed.txt'))
    const userData = join(service.home, 'data')
    mkdirSync(userData)
    writeFileSync(join(userData, 'own'), 'own')
    const openTransfer = async () => {
      const client = await service.connect('a')
      return { client, close: () => client.close() }
    }
    const isRemote = place === 'another machine'
    const staging = createBrowserUploadStaging({
      userData,
      browserId: 'browser',
      windowId: 1,
      openTransfer: isRemote ? openTransfer : undefined,
    })
    const stage = (...paths: string[]) => staging.stage(paths, new AbortController().signal)
    const batches = () =>
      existsSync(join(userData, 'browser-uploads/browser'))
        ? readdirSync(join(userData, 'browser-uploads/browser'))
        : []

    const upload = await stage(at('b/file.txt'), at('renamed.txt'))
    expect(upload.files.map(({ name, size }) => [name, size])).toEqual([
      ['file.txt', LARGE.length],
      ['renamed.txt', 3],
    ])
    expect(
      upload.files.map(
        ({ path }) => readFileSync(path, 'utf8') === (path.endsWith('renamed.txt') ? 'one' : LARGE),
      ),
    ).toEqual([true, true])
    // The second file is a copy in both runs. The first one is, locally, the source itself with
    // its own permissions.
    expect(statSync(upload.files[1]!.path).mode & 0o777).toBe(0o600)
    await upload.release()
    expect(batches()).toEqual([])

    // The paths in the last row differ as text and become equal only once the link is followed.
    for (const [paths, failure] of [
      [[], 'Upload requires 1–20 files.'],
      [[at('harmless/id')], `protected directory is not allowed: ${at('.ssh/id')}`],
      [[at('a')], `Upload requires a regular file: ${at('a')}`],
      [[at('a/file.txt'), at('renamed.txt')], 'Duplicate upload paths are not allowed.'],
    ] as const) {
      await expect(stage(...paths)).rejects.toThrow(failure)
    }
    if (!isRemote) {
      await expect(stage(join(userData, 'own'))).rejects.toThrow('protected directory')
      return
    }

    const films = [1, 2, 3].map(number => at(`film ${number}`))
    for (const film of films) {
      writeFileSync(film, '')
      // Lengthens an empty file without writing content. Three of 4 GiB ask for 12 GiB, which is
      // refused before any download starts.
      truncateSync(film, 4 * 1024 ** 3)
    }
    await expect(stage(...films)).rejects.toThrow('Pages hold too many uploaded files.')

    const canceller = new AbortController()
    // Aborts on the first report of received bytes, when the batch folder already exists and has
    // to be removed again.
    pushed.mockImplementation((_page, _channel, _id, { transferredBytes }) => {
      if (transferredBytes > 0) canceller.abort(new Error('Taken over.'))
    })
    await expect(staging.stage([at('b/file.txt')], canceller.signal)).rejects.toThrow('Taken over.')
    expect(batches()).toEqual([])

    const kept = await stage(at('a/file.txt'))
    await sweepBrowserUploads(userData)
    expect(batches()).toHaveLength(1)
    const yesterday = Date.now() / 1000 - 25 * 3600
    // Two steps up from `upload-…/0/file.txt` is the batch folder, whose age the sweep goes by.
    // `utimesSync` takes seconds, hence the division above.
    utimesSync(join(kept.files[0]!.path, '../..'), yesterday, yesterday)
    await sweepBrowserUploads(userData)
    expect(batches()).toEqual([])
  },
)
