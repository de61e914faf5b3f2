/*
 * Tests the previews through their request handlers, against a file service that serves a small
 * tree made for each test. Media is read by passing the published address to the function that
 * answers media requests, web pages by real HTTP requests to the preview server. Between the
 * requests, windows are opened, reloaded and closed to see which addresses end with them. One
 * table checks the range arithmetic by itself.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync } from 'node:fs'
import { request } from 'node:http'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { expect, onTestFinished, test, vi } from 'vitest'
import { mediaByteRange } from '../../domain/previews/media-byte-range'
import { serveFiles } from '../../service/testing/serve-files'
import { RunningBatches } from '../files/running-batches'
import { OpenedFileCache } from '../files/transfers/opened-file-cache'
import { SharedConnections } from '../machines/shared-connections'
import { standInWindow } from '../testing/stand-in-window'
import { answerMediaRequest } from './media-files'
import { previewRequests } from './preview-requests'

/**
 * Each hub has its own connections, cache and batches, so tests share none of these. A window has
 * to be opened through it, as that also makes the local machine its active one.
 */
async function openHub(tree: Record<string, string>) {
  const files = await serveFiles(tree)
  const connections = new SharedConnections()
  const requests = previewRequests(connections, new OpenedFileCache(files.at('cache')), new RunningBatches())
  const openWindow = (windowId: number) => {
    const window = standInWindow(windowId)
    connections.set({ key: 'local', client: files.client, identity: undefined as never })
    connections.activate(window.caller.window, 'local')
    return window
  }
  return { ...files, requests, openWindow }
}

// Ends are inclusive, so 100 bytes end at 99. An end beyond the file is cut to 99 and a suffix
// longer than the file gives all of it, but a number too large to be exact is refused, as are
// several ranges, spaces and a range without bytes.
test.each([
  [null, 100, '0-99'],
  ['bytes=0-', 100, '0-99'],
  ['bytes=10-19', 100, '10-19'],
  ['bytes=-500', 100, '0-99'],
  ['bytes=-1', 100, '99-99'],
  ['bytes=5-1000', 100, '5-99'],
  ['bytes=100-', 100, 'none'],
  ['bytes=50-10', 100, 'none'],
  ['bytes=-0', 100, 'none'],
  ['bytes=-', 100, 'none'],
  ['bytes=0-1,3-4', 100, 'none'],
  ['bytes = 0-1', 100, 'none'],
  ['bytes=0-99999999999999999999', 100, 'none'],
  [null, 0, 'none'],
])('of %s, %i bytes give %s', (header, size, expected) => {
  const range = mediaByteRange(header, size)
  expect(range ? `${range.start}-${range.end}` : 'none').toBe(expected)
})

test('a page reads pieces of a film under an address that is its own and ends with it', async () => {
  // Characters 32 to 121 take one byte each, so positions in the string are positions in the file.
  const bytes = Array.from({ length: 100 }, (_, index) => String.fromCharCode(32 + (index % 90))).join('')
  const { at, requests, openWindow } = await openHub({ 'a.mp4': bytes, 'a.txt': 'text' })
  const window = openWindow(1)
  const { caller } = window
  const read = async (address: string, range: string | null = null) => {
    const { status, headers, body } = await answerMediaRequest(address, range)
    return [status, headers['content-range'], body && (await text(body))]
  }

  const address = await requests.mediaSource(caller, at('a.mp4'), randomUUID(), false)
  expect(await read(address)).toEqual([200, undefined, bytes])
  // The range includes byte 19, while slice stops before its end, hence 20.
  expect(await read(address, 'bytes=10-19')).toEqual([206, 'bytes 10-19/100', bytes.slice(10, 20)])
  expect(await read(address, 'bytes=100-')).toEqual([416, 'bytes */100', undefined])
  // A query, another host and capitals each miss the pattern of a granted address.
  for (const wrong of [`${address}?a`, address.replace('file', 'files'), address.toUpperCase()])
    expect((await read(wrong))[0]).toBe(404)
  await expect(requests.mediaSource(caller, at('a.txt'), randomUUID(), false)).rejects.toThrow(
    'cannot be streamed',
  )

  // The same file again gets a second address, which has to survive the release of the first.
  const other = await requests.mediaSource(caller, at('a.mp4'), randomUUID(), false)
  // Window 2 doesn't own this address, so its release changes nothing and the next read still
  // gives 200.
  await requests.releaseMediaSource(openWindow(2).caller, address)
  expect((await read(address))[0]).toBe(200)
  await requests.releaseMediaSource(caller, address)
  expect([(await read(address))[0], (await read(other))[0]]).toEqual([404, 200])
  // A reload brings a new document, and what the old one was granted goes, though nobody released
  // it.
  window.reload()
  expect((await read(other))[0]).toBe(404)
})

test('of the copies that nobody has asked for, only the newest stay', async () => {
  const names = Array.from({ length: 22 }, (_, index) => `${index}.mp4`)
  const { at, client, service } = await serveFiles(Object.fromEntries(names.map(name => [name, name])))
  const { caller } = standInWindow(1, 'a')
  const connections = new SharedConnections()
  const openFileTransfer = async () => ({ client: await service.connect('a'), close() {} })
  connections.set({ key: 'remote:a', client, identity: undefined as never, openFileTransfer })
  connections.activate(caller.window, 'remote:a')
  const folder = join(service.home, 'cache')
  const requests = previewRequests(connections, new OpenedFileCache(folder), new RunningBatches())
  for (const [index, name] of names.entries()) {
    // The last argument says whether the user asked for the file, which is true for 0.mp4 alone.
    const address = await requests.mediaSource(caller, at(name), randomUUID(), index === 0)
    // Files 0 and 1 give their addresses back, the other 20 keep theirs.
    if (index < 2) await requests.releaseMediaSource(caller, address)
  }
  // Each copy lies in a folder of its own below the cache, so two levels are read.
  const copies = readdirSync(folder).flatMap(name => readdirSync(join(folder, name)))
  // Files 0 and 1 were both released, but 0 had been asked for and stays. Of the 21 others just
  // the oldest has gone.
  expect(names.filter(name => !copies.includes(name))).toEqual(['1.mp4'])
})

test('a previewed page gets what lies in its folder, and nothing else', async () => {
  // A value that begins with an arrow makes a link to the place named after it, and keys with two
  // dots lie above the served folder.
  const { at, service, requests, openWindow } = await openHub({
    'site/my page.html': '<script src=a.js></script>',
    'site/a.js': 'run()',
    'site/sub/index.html': 'sub',
    'site/empty.css': '',
    'site/secret': '-> ../secret',
    'site/.env': 'secret',
    'site/.git/config': 'secret',
    'site/env': '-> .env',
    'site/.draft.html': 'draft',
    'site/link.html': '-> ../elsewhere.html',
    'elsewhere.html': 'linked',
    secret: 'secret',
    '../page.html': 'home',
    '../data.json': 'data',
    '../disk/page.html': 'from anybody',
    '../disk/style.css': '',
    '../disk/recovery-codes.txt': 'secret',
    '../Downloads': '-> disk',
  })
  const window = openWindow(1)
  const get = (address: string, path: string, method = 'GET') => {
    const { host, port } = new URL(address)
    return new Promise<string>((resolve, reject) => {
      request({ host: '127.0.0.1', port, path, method, headers: { host } }, async response => {
        const { statusCode, headers } = response
        const body = await text(response)
        expect(headers['referrer-policy']).toBe('no-referrer')
        resolve(
          `${statusCode} ${headers['content-type']?.split(';')[0]} ${headers['content-length']} ${body}`,
        )
      })
        .on('error', reject)
        .end()
    })
  }

  const address = await requests.htmlPreviewURL(window.caller, at('site/my page.html'))
  expect(address).toMatch(/^http:\/\/[0-9a-f]{32}\.localhost:\d+\/my%20page\.html$/)
  // The same page in the same window keeps its address.
  expect(await requests.htmlPreviewURL(window.caller, at('site/my page.html'))).toBe(address)
  expect(await get(address, new URL(address).pathname)).toBe('200 text/html 26 <script src=a.js></script>')
  expect(await get(address, '/a.js?v=1')).toBe('200 text/javascript 5 run()')
  // HEAD tells the length of 5 but sends no body.
  expect(await get(address, '/a.js', 'HEAD')).toBe('200 text/javascript 5 ')
  expect(await get(address, '/sub/')).toBe('200 text/html 3 sub')
  expect(await get(address, '/empty.css')).toBe('200 text/css 0 ')
  expect(await get(address, '/a.js', 'POST')).toContain('405 text/plain 18 Method not allowed')
  // Climbing out, links that lead out, missing files, a null character and a broken escape get the
  // same answer, so a page can't tell a refused file from a missing one.
  const ways = ['/..%2fsecret', '/%2e%2e%2fsecret', '/secret', '/link.html', '/missing', '/a%00', '/%']
  for (const path of [...ways, '/.env', '/%2eenv', '/env', '/.git/config', '/.draft.html'])
    expect(await get(address, path)).toBe('404 text/plain 9 Not found')
  // Both were refused above as parts of another page, but here each is the page that was chosen.
  for (const name of ['link', '.draft']) {
    const chosen = await requests.htmlPreviewURL(window.caller, at(`site/${name}.html`))
    expect(await get(chosen, `/${name}.html`)).toMatch(/linked|draft/)
  }
  vi.stubEnv('HOME', service.home)
  // Runs after a failed expectation too, so the changed HOME doesn't reach other tests.
  onTestFinished(() => void vi.unstubAllEnvs())
  // In the home folder, a file beside the page is given whatever its type, and one further down
  // just when it is a part of pages. Among the downloads even a neighbour has to be such a part,
  // whether the folder is reached by its link or by its real path.
  for (const [page, given, refused] of [
    ['../page.html', ['/data.json', '/files/site/a.js'], '/files/secret'],
    ['../Downloads/page.html', ['/style.css'], '/recovery-codes.txt'],
    ['../disk/page.html', ['/style.css'], '/recovery-codes.txt'],
  ] as const) {
    const among = await requests.htmlPreviewURL(window.caller, at(page))
    for (const path of ['/page.html', ...given]) expect(await get(among, path)).toMatch(/^200 /)
    expect(await get(among, refused)).toMatch(/^404 /)
  }

  window.close()
  expect(await get(address, '/a.js')).toMatch(/^404 text\/html .*<title>Preview expired<\/title>/)
  // The handler throws at once instead of returning a rejected promise, so the call is wrapped in
  // a function.
  expect(() => requests.htmlPreviewURL(window.caller, at('secret'))).toThrow('Only HTML files')
})
