/*
 * Drives one running application through its previews of pictures, PDF, data, Markdown and media,
 * many of them broken, huge or very slow to draw. Before the tests, the prepared files are written
 * into the application's home and that folder becomes a workspace; each test then opens files by
 * name and waits for what the window shows. Application, window, open tabs and page globals are
 * shared, so the tests run in their order and some build on what earlier ones left. Pauses are
 * measured by a timer inside the window, which has to be started before the files in question are
 * opened.
 */
import { appendFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { parquetWriteBuffer } from 'hyparquet-writer'
import { PNG } from 'pngjs'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { makeHugePicture } from './make-huge-picture'
import { makePdf } from './make-pdf'
import { makeSound } from './make-sound'

/** One of Thai letters, and one of accents. */
const ENDLESS_WORDS = ['ก'.repeat(300_000), `a${'\u0301'.repeat(200_000)}`] as const

/**
 * File names and contents, built once when the module loads. In endless.pdf the root claims
 * 9999999 pages, and the first page becomes a branch of 9999998 that leads to object 5, the second
 * page. Since replace changes the first match alone, that second page stays a page. numbers.json
 * and table.parquet hold 2 ** 53 + 1, which a double would round to an even neighbour, and
 * blind.mp4 is a WAV under a film's name.
 */
const FILES = {
  'large.png': makePicture(4000, 3000),
  'small.png': makePicture(100, 100),
  'broken.png': 'no picture',
  'huge.png': makeHugePicture(22_000, 22_000),
  'moving.gif': makeMovingPicture(12_000, 12_000),
  'japanese.pdf': makePdf(['日本語の文書', 'second', 'the needle']),
  'broken.pdf': 'no document',
  'endless.pdf': makePdf(['', 'last'])
    .toString('latin1')
    .replace('/Count 2', '/Count 9999999')
    .replace('/Type /Page ', '/Type /Pages /Count 9999998 /Kids [5 0 R] '),
  'slow.pdf': makePdf(['first', 'second'], `[0.0006] 0 d ${'0 0 m 595 842 l S '.repeat(20_000)}`),
  'song.wav': makeSound(15),
  'blind.mp4': makeSound(3),
  'one-column.csv': `name\n${'Ann\n'.repeat(300)}Bob\n`,
  'table.parquet': Buffer.from(parquetWriteBuffer({ columnData: [{ name: 'id', data: [2n ** 53n + 1n] }] })),
  'numbers.json': `{"list": [1, {"id": 9007199254740993}], "word": "${ENDLESS_WORDS[0]}"}`,
  'broken.json': '{"a": }',
  'guide.md': `# Guide\n\n[next](next%20step.md) [last](#the-end--more_or_less) <script>document.title = 'taken'</script>\n
![near](small.png) ![far](https://example.test/far.png)\n\n${'More *words*.\n\n'.repeat(600)}\n## The end & more_or_less\n`,
  'next step.md': '# Next step\n',
  'tall.png': makePicture(100, 900),
  'tour.md': `[last](#stop-1)\n\n## Stop\n\n${'![tall](tall.png)\n\n'.repeat(20)}## Stop\n\n[guide](guide.md#the-end--more_or_less)\n\n${'More.\n\n'.repeat(100)}`,
  'too-deep.md': `${'- '.repeat(4900)}a`,
  'far-apart.md': `${'- '.repeat(590)}a${'\n'.repeat(8000)}b`,
  // Each row gets as many cells as the head has.
  'wide-table.md': `${'|a'.repeat(700)}|\n${'|-'.repeat(700)}|\n${'a\n'.repeat(700)}`,
  'deep-sections.md': Array.from({ length: 200 }, (_, at) => `At ${at}\n\n${'- '.repeat(2100)}a\n\n`).join(
    '',
  ),
  'slow.svg': makeDrawing(9),
  'quick.svg': makeDrawing(2),
  'heavy.svg': makeAlbum(20),
  'later.svg': makeAlbum(3, '<set attributeName="display" from="none" to="inline" begin="0.3s"/>'),
  'album.md': '![slow](slow.svg)\n\n'.repeat(300),
  'drawn.md': '![quick](quick.svg)',
  'pictures.md': '![slow](slow.svg) ![quick](quick.svg) ![huge](huge.png) ![moving](moving.gif)',
  'changes.md': `# Changes[^1]\n\n[^1]: Since May\n\n${'- **More** &amp; more\n'.repeat(500)}\n${[')-('.repeat(20_000), ...ENDLESS_WORDS, `|${ENDLESS_WORDS[0]}|\n|-|`].join('\n\n')}\n`,
  'endless.md': '[^1]: a\n'.repeat(60_000),
  'slow.md': `# Slow\n\n${'*a_ '.repeat(25_000)}\n`,
}

/** Each group shows the one before it ten times. Diagrams have their labels in HTML. */
function makeDrawing(groups: number): string {
  const uses = (group: number) => `<use href="#g${group}"/>`
  // Group g1 holds ten uses of the square g0, g2 ten of g1, and so on. Two groups draw 100
  // squares, nine draw a thousand million, from a source that grows by only ten elements per
  // group.
  const each = Array.from({ length: groups }, (_, at) => `<g id="g${at + 1}">${uses(at).repeat(10)}</g>`)
  const rest = `<defs><rect id="g0" width="50" height="50"/>${each.join('')}</defs>${uses(groups)}`
  // Without its own namespace the paragraph would count as an unknown SVG element, and its text
  // would not be laid out as HTML.
  const label =
    '<foreignObject width="50" height="50"><p xmlns="http://www.w3.org/1999/xhtml">Label</p></foreignObject>'
  return `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100">${rest}${label}</svg>`
}

/** The last byte of each picture makes it one of its own, which has to be unpacked again. */
function makeAlbum(pictures: number, opening = ''): string {
  const picture = makeHugePicture(14_000, 14_000)
  const images = Array.from({ length: pictures }, (_, at) => {
    // The byte goes behind the end of the PNG, where it changes the data but not the picture.
    // Buffer.of keeps the lowest eight bits, so contents would repeat after 256 pictures.
    const content = Buffer.concat([picture, Buffer.of(at)]).toString('base64')
    return `<image width="100" height="100" href="data:image/png;base64,${content}"/>`
  })
  // An opening animation acts on the group it stands in. The group therefore starts hidden and
  // shows its pictures only when the animation sets display to inline, for later.svg after 0.3
  // seconds.
  const album = `<g display="${opening ? 'none' : 'inline'}">${opening}${images.join('')}</g>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100">${album}</svg>`
}

/**
 * Both are set in beforeAll and used by all tests, so nothing may read them while the module
 * loads.
 */
let app: DrivenApp
let window: DrivenWindow

/**
 * A function, because the home is known only once the application runs.
 */
const path = (name: string) => join(app.home, name)

beforeAll(async () => {
  app = await launchApp()
  for (const [name, content] of Object.entries(FILES)) writeFileSync(path(name), content)
  window = await connectedWindow(app)
  // JSON.stringify makes a quoted script literal of the path, whatever characters it has.
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(app.home)}, 'Shop')`)
  await window.click('.workspace-row', 'Shop')
})

/**
 * Returns only when the focus is inside the document, because the keys that tests press next are
 * meant for it.
 */
async function open(name: string): Promise<void> {
  await window.click('.file-row', name)
  await window.click('.view-tab.is-preview', name)
  await window.waitFor(`[data-document-path="${path(name)}"]:focus-within`)
}

/**
 * Reads once without waiting, and fails if the element is missing, so wait for it first. The
 * selector goes between single quotes and must not contain any.
 */
const textOf = (selector: string) =>
  window.evaluate<string>(`document.querySelector('${selector}').textContent`)

async function find(query: string): Promise<void> {
  await window.press('Control+KeyF')
  // Typing sooner could send the first letters to the document instead of the search field.
  await window.waitFor('.find-bar input:focus')
  await window.type(query)
}

test('a picture opens fitted, grows around the pointer, and is copied as it is', async () => {
  await open('small.png')
  await window.waitFor('.image-zoom-controls', '100%')
  await window.press('Control+KeyC')
  await window.waitFor('.system-toast', 'Image copied')
  const pasted = await window.evaluate<number[]>(`navigator.clipboard.read()
    .then(([item]) => item.getType('image/png')).then(image => image.bytes()).then(bytes => [...bytes])`)
  // Compares the decoded pixels, not the files, as the clipboard may pack the same picture in
  // another way.
  expect(
    PNG.sync.read(Buffer.from(pasted)).data.equals(PNG.sync.read(FILES['small.png'] as Buffer).data),
  ).toBe(true)

  await open('large.png')
  await window.waitFor('.image-preview img')
  // Tells which point of the picture, in its own pixels, lies in the middle of the view. If the
  // 4000 pixels are drawn 1000 wide, the scale is 0.25, and a middle 300 to the right of the
  // picture's edge gives x = 1200. The braces keep the constants out of the global scope, as the
  // script runs repeatedly, and the last expression is its value.
  const place = () =>
    window.evaluate<{ x: number; y: number; scale: number }>(`{
      const view = document.querySelector('.image-preview-scroll').getBoundingClientRect()
      const image = document.querySelector('.image-preview img').getBoundingClientRect()
      const scale = image.width / 4000
      ;({ x: (view.x + view.width / 2 - image.x) / scale, y: (view.y + view.height / 2 - image.y) / scale, scale })
    }`)
  const fitted = await place()
  await window.holding('Control', () => window.wheel('.image-preview-scroll', -800))
  // The zoom may follow the wheel with a delay, so the scale is polled before the place is read
  // again.
  await expect.poll(async () => (await place()).scale).toBeGreaterThan(2 * fitted.scale)
  const zoomed = await place()
  // The point in the middle may move by less than ten picture pixels, both directions added up.
  expect(Math.abs(zoomed.x - fitted.x) + Math.abs(zoomed.y - fitted.y)).toBeLessThan(10)

  // dispatchEvent runs the listeners before it returns, so the data they put into the transfer can
  // be read in the next statement.
  const dragged = await window.evaluate<string[]>(`{
    const dataTransfer = new DataTransfer()
    const drag = new DragEvent('dragstart', { dataTransfer, bubbles: true })
    document.querySelector('.image-preview img').dispatchEvent(drag)
    quilfen.readDraggedPaths(dataTransfer.getData('application/x-quilfen-path'))
  }`)
  expect(dragged).toEqual([path('large.png')])

  // The others would hold the window up for half a minute.
  for (const name of ['broken.png', 'huge.png', 'moving.gif']) {
    // One has no picture data at all, one has 484 million pixels, and one has 144 million in an
    // animation.
    await open(name)
    await window.waitFor('.structured-data-failure', name)
  }
})

test('a document with Japanese text is drawn, and found in where it was not yet drawn', async () => {
  await open('japanese.pdf')
  await window.waitFor('.pdf-page-status', 'Page 1 / 3')
  await window.waitFor('.textLayer', '日本語の文書')
  // The word is in small letters on the third page, so this also needs a search that ignores case.
  await find('NEEDLE')
  await window.waitFor('.textLayer .highlight.selected', 'needle')
  await window.waitFor('.pdf-page-status', 'Page 3 / 3')
  await window.evaluate(
    `for (let step = 0; step < 12; step++) document.querySelector('[aria-label="Zoom in"]').click()`,
  )
  expect(await textOf('.pdf-zoom-value')).toBe('600%')

  await window.click('[aria-label="Fit width"]')
  const fitted = await textOf('.pdf-zoom-value')
  // Waits for two frames, because the callback of the first still runs before that frame is laid
  // out. By the second, the page has had to deal with its new size.
  const show = (display: string) =>
    window.evaluate(`document.querySelector('.document-surface:has(.pdf-preview)').style.display = '${display}'
      new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))`)
  // Hidden, the surface has no width. A zoom fitted to that would not come back as the same value.
  await show('none')
  await show('')
  expect(await textOf('.pdf-zoom-value')).toBe(fitted)
  await open('broken.pdf')
  await window.waitFor('.structured-data-failure', 'Could not display this PDF.')
  await open('endless.pdf')
  await window.waitFor('.structured-data-failure', 'too many pages')
})

test('data is shown and found with all its digits', async () => {
  await open('numbers.json')
  await window.click('.document-mode', 'Preview')
  await window.waitFor('.structured-json-row')
  expect(await window.unnamedControls()).toEqual([])
  await find('740993')
  await window.waitFor('.structured-json-row.is-current-match mark', '740993')
  await window.press('Escape')
  // Closing the search has to give the focus back to the tree, with a row under the cursor, or
  // Enter would open nothing.
  await window.waitFor('[role=tree]:focus .is-under-cursor')
  await window.press('Enter')
  await window.waitFor('.structured-value-detail')
  expect(await textOf('.structured-value-detail')).toBe('9007199254740993')
  await window.press('Enter')
  await window.waitForGone('dialog')
  await window.click('.structured-json-row', 'word')
  await window.press('Enter')
  await window.waitFor('.structured-value-detail', ENDLESS_WORDS[0])
  await window.press('Enter')
  await window.waitForGone('dialog')

  await open('broken.json')
  await window.waitFor('.document-error', 'This document is not valid JSON.')
  await open('one-column.csv')
  await window.click('.structured-csv-row', 'Ann')
  // Bob stands in the last row, behind 300 rows of Ann.
  await window.press('End')
  await window.waitFor('.structured-csv-row', 'Bob')
  await find('bob')
  await window.waitFor('.structured-csv-cell.is-current-match', 'Bob')
  await open('table.parquet')
  await window.waitFor('.structured-csv-cell', '9007199254740993')
  await find('740993')
  await window.waitFor('.structured-csv-cell.is-current-match', '9007199254740993')

  const hollow = path('hollow.parquet')
  writeFileSync(hollow, 'PAR1')
  // Lengthens the file with zeros without writing them, which file systems with sparse files store
  // in next to no space. With 5,368,709,120 bytes it is larger than the 4,294,967,280 that its end
  // claims for the description, so a comparison with the file's size alone would not reject it.
  truncateSync(hollow, 5 * 1024 ** 3)
  // It is said to be described by its last four gigabytes.
  appendFileSync(hollow, Buffer.from('f0ffffff50415231', 'hex'))
  await open('hollow.parquet')
  await window.waitFor('.structured-data-failure', 'too long to read')
})

test('a Markdown file runs nothing, asks no other site, and leads to its neighbours', async () => {
  await window.click('.file-row', 'next step.md')
  await window.waitFor('.markdown h1', 'Next step')
  // Follows the link as soon as it is there, when the end of the file is not.
  await window.evaluate(`new MutationObserver((_, changes) => {
    const link = document.querySelector('.markdown a[href^="#"]')
    if (!link) return
    changes.disconnect()
    link.click()
  }).observe(document, { childList: true, subtree: true })`)
  // The observer has to be in place before this click, or the link could appear unnoticed. It
  // disconnects before it follows the link, so later changes do not click again.
  await window.click('.file-row', 'guide.md')
  // The heading lies below 600 paragraphs. Its "&" is dropped while the spaces on both sides
  // become hyphens, hence the two in "the-end--more_or_less".
  await window.waitUntil(`document.querySelector('.markdown-page').scrollTop > 0`)
  await open('guide.md')
  await find('the end')
  // Only the heading has these words as text; the address of the link to it must not count.
  await window.waitFor('.find-bar output', '1 / 1')
  await window.waitFor('.markdown h2', 'The end')
  expect(await textOf('.markdown')).toContain('[unsupported image: far]')
  // The script in guide.md would have set this title.
  expect(await window.evaluate('document.title')).not.toBe('taken')
  await window.press('Escape')
  await window.press('Home')
  await window.waitUntil(`document.querySelector('.markdown-page').scrollTop === 0`)
  // Pictures are read only near what is in sight.
  await window.waitFor('.markdown-image img')
  // The address says next%20step.md, so it has to be decoded to find the file.
  await window.click('.markdown a', 'next')
  await window.waitFor('.markdown h1', 'Next step')
})

test('a link leads to its heading, also in another file, whatever pictures are drawn on the way', async () => {
  await open('tour.md')
  await window.waitFor('.markdown-image img')
  // The link says stop-1, the second of two headings called Stop. The script below finds it as the
  // second element with the id "stop". Twenty pictures of 900 pixels in height lie before it and
  // push it down as they load, so its place counts only once the last of them is drawn.
  await window.click('.markdown a', 'last')
  await window.waitUntil(`{
    const [, heading] = document.querySelectorAll('#stop')
    const page = heading.closest('.markdown-page')
    const isDrawn = heading.previousElementSibling.querySelector('img')?.width > 0
    isDrawn && Math.abs(heading.getBoundingClientRect().top - page.getBoundingClientRect().top) < 2
  }`)
  // guide.md was last left at its top, so a scrolled page shows that the part after the "#" was
  // followed.
  await window.click('.markdown a', 'guide')
  await window.waitUntil(
    `document.querySelector('[data-document-path="${path('guide.md')}"] .markdown-page')?.scrollTop > 0`,
  )
})

test('a file that takes for ever to draw does not hold up the window', async () => {
  await measurePauses()
  await open('quick.svg')
  await window.waitFor('.image-preview [role=img]')
  await window.press('Control+KeyC')
  await window.waitFor('.system-toast', 'Image copied')
  await open('later.svg')
  await window.waitFor('.image-preview [role=img]')
  // By then it shows what is heavy in it.
  await sleep(1000)
  await window.press('Meta+KeyW')
  await window.waitForGone('.view-tab', 'later.svg')
  // Its first page strokes a diagonal of about 1031 points 20,000 times, in dashes and gaps of
  // 0.0006 points: some 860,000 dashes for each stroke.
  await open('slow.pdf')
  await window.waitFor('.pdf-page-status', 'Page 1 / 2')
  await open('slow.svg')
  await open('heavy.svg')
  // Both are opened before either is waited for, so each has to reach its failure even though the
  // other was started too.
  for (const name of ['slow.svg', 'heavy.svg']) {
    await window.click('.view-tab', name)
    await window.waitFor('.structured-data-failure', name)
  }
  await window.click('.view-tab', 'slow.pdf')
  await window.waitFor('.pdf-page-failure', 'too long')
  // The page that failed must not keep the search from the one after it.
  await find('second')
  await window.waitFor('.textLayer .highlight.selected', 'second')
  expect(await longestPauseShare()).toBeLessThan(0.2)
})

test('a text that takes for ever to read, or has such pictures, does not hold up the window', async () => {
  await measurePauses()
  await open('pictures.md')
  await window.waitFor('.markdown-page', 'image preview failed: slow')
  await window.waitFor('.markdown-page', 'image preview failed: huge')
  await window.waitFor('.markdown-page', 'image preview failed: moving')
  // The quick drawing has to appear although its three neighbours in the same text fail.
  await window.waitFor('.markdown-image img')
  await open('slow.md')
  await window.waitFor('.markdown-unread', '*a_ *a_')
  await open('too-deep.md')
  await window.waitFor('.markdown-unread', '- - -')
  await open('far-apart.md')
  await window.waitFor('.markdown-unread', '- - -')
  // Some 4200 characters of source would become 700 rows of 700 cells, 490,000 in all. The text is
  // shown as code instead.
  await open('wide-table.md')
  await window.waitFor('.markdown-page code', '|a|a')
  await open('endless.md')
  await window.waitFor('.markdown-page', 'too long for a preview')
  await open('changes.md')
  await window.waitFor('.markdown-page li strong', 'More')
  // A long text is shown in several parts, each a .markdown of its own. The footnote, though
  // defined near the top, belongs in a later part, and must finally be gone from any part that has
  // the bold list items.
  await window.waitFor('.markdown + .markdown section', 'Since May')
  await window.waitForGone('.markdown:has(strong) section')
  expect(await longestPauseShare()).toBeLessThan(0.2)
})

test('a Markdown file that changes stays where its reader is', async () => {
  // Relies on the tab that the test before has opened. The path picks this document among others
  // that may still be in the window.
  const page = `document.querySelector('[data-document-path="${path('changes.md')}"] .markdown-page')`
  await window.evaluate(`${page}.scrollTop = 2000`)
  writeFileSync(path('changes.md'), FILES['changes.md'].replace('Changes', 'All changes'))
  await window.waitUntil(`${page}.textContent.startsWith('All')`)
  expect(await window.evaluate(`${page}.scrollTop`)).toBe(2000)
  // Nor does its source hold up the window, however long its lines are.
  writeFileSync(path('changes.md'), ENDLESS_WORDS[0])
  await window.waitUntil(`${page}.textContent.startsWith('ก')`)
  await measurePauses()
  await window.click('.document-mode', 'Source')
  await window.waitFor('.cm-content', 'กก')
  // A limit in milliseconds, because a share would be large for even a short pause so soon after
  // the measuring began.
  expect(await window.evaluate('longestPause')).toBeLessThan(3000)
  await window.click('.document-mode', 'Preview')
  await window.waitFor('.markdown', 'กก')
})

test('the parts of a long text are read one after the other, and only while it is in sight', async () => {
  // Replaces the page's Worker by one that counts those alive, for this test and the later ones. A
  // worker leaves the set only through terminate, and workers from before are not in it.
  await window.evaluate(`{
    globalThis.workers = new Set()
    globalThis.mostWorkers = 0
    globalThis.Worker = class extends Worker {
      constructor(...words) {
        super(...words)
        workers.add(this)
        mostWorkers = Math.max(mostWorkers, workers.size)
      }
      terminate() {
        super.terminate()
        workers.delete(this)
      }
    }
  }`)
  await open('deep-sections.md')
  await window.waitFor('.markdown-unread', '- - -')
  await window.click('.file-row', 'next step.md')
  // With 200 parts to read, an empty set soon after leaving shows that the rest was given up.
  await window.waitUntil('workers.size === 0')
  // Another one may measure how busy the computer is.
  expect(await window.evaluate('mostWorkers')).toBeLessThan(3)
})

test('the pictures of a document that is out of sight keep no others waiting', async () => {
  await open('album.md')
  // Makes sure that the 300 slow pictures are already being loaded when the other document asks
  // for its own.
  await window.waitFor('.markdown-page', 'Loading image')
  await open('drawn.md')
  await window.waitFor('.markdown-image img')
})

test('a song stops at its end, and a film without a picture says so', async () => {
  await open('song.wav')
  await window.waitFor('.media-time', '0:00 / 0:15')
  expect(await window.unnamedControls()).toEqual([])
  // Two steps have to end at exactly 0:15, without running past the end.
  await window.press('ArrowRight')
  await window.press('ArrowRight')
  await window.waitFor('.media-time', '0:15 / 0:15')
  await open('blind.mp4')
  await window.waitFor('.structured-data-failure', "cannot play this file's codec")
})

function makePicture(width: number, height: number): Buffer {
  const picture = new PNG({ width, height })
  // Every fourth byte is the alpha value, kept opaque, since colours under a lower one could
  // change on their way through the clipboard. The others rise by one every 64 bytes, or 16
  // pixels: bytes 128 to 190 hold 2, apart from alpha.
  for (let at = 0; at < picture.data.length; at++) picture.data[at] = at % 4 === 3 ? 255 : (at >> 6) % 251
  // The fastest level that still compresses, as the large picture has 48 million bytes to pack.
  return PNG.sync.write(picture, { deflateLevel: 1 })
}

/** Two frames, in which a single pixel is drawn. */
function makeMovingPicture(width: number, height: number): Buffer {
  // GIF wants the low byte first, which is how a Uint16Array lies in memory on common processors.
  // Each side is limited to 65,535.
  const size = Buffer.from(Uint16Array.of(width, height).buffer)
  // Buffer.from stops at the first character that is no hex digit, so the spaces have to go first.
  const frame = Buffer.from('21f904000a000000 2c0000000001000100 00 02 02 4401 00'.replaceAll(' ', ''), 'hex')
  const start = Buffer.concat([Buffer.from('GIF89a'), size, Buffer.from('800000000000ffffff', 'hex')])
  return Buffer.concat([start, frame, frame, Buffer.from(';')])
}

/**
 * A timer due every 20 milliseconds runs late when the window is busy, and the longest gap between
 * two runs is kept. A further call resets the globals, while older timers run on and see the same
 * gaps.
 */
function measurePauses(): Promise<unknown> {
  return window.evaluate(`{
    globalThis.longestPause = 0
    globalThis.measuredFrom = performance.now()
    let last = measuredFrom
    setInterval(() => {
      const now = performance.now()
      longestPause = Math.max(longestPause, now - last)
      last = now
    }, 20)
  }`)
}

/** Of the time since then, which a busy computer makes longer in the same way. */
function longestPauseShare(): Promise<number> {
  // Needs measurePauses to have run in this page. A gap of 500 milliseconds within ten seconds
  // gives 0.05.
  return window.evaluate('longestPause / (performance.now() - measuredFrom)')
}
