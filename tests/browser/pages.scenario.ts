/*
 * Drives browser views through the window's `quilfen` calls and checks what the user, the site,
 * the tab and the history get to know. A local server answers by path and notes each request in
 * `visits`, while the window gathers the events of its views in `told`, which `untilTold` polls.
 * Both lists are emptied before each test, but the view named by `id`, its page and the history go
 * on. The tests therefore need their order: the second one creates the view that all later ones
 * use.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { BrowserViewEvent } from '../../src/domain/browser/browser-view'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

const visits: string[] = []
const server = createServer((request, response) => {
  const url = request.url!
  visits.push(url)
  // The target carries the number of requests so far: the first request leads to `/fresh-1`, and a
  // second load would lead to another address and so give itself away.
  if (url === '/moving') {
    response.writeHead(302, { location: `/fresh-${visits.length}` }).end()
    return
  }
  if (url === '/drawing') {
    response.setHeader('content-type', 'image/svg+xml')
    response.end('<svg xmlns="http://www.w3.org/2000/svg"/>')
    return
  }
  response.setHeader('content-type', 'text/html')
  // The pattern takes no 0, so the chain ends there: `/restless-2` leads to `/restless-1`, that to
  // `/restless-0`, and the last gets the ordinary page below.
  const [, left] = /^\/restless-([1-9]\d*)$/.exec(url) ?? []
  if (left) {
    // Goes on only after the load event and a timer. A move while the page is still loading would
    // replace its entry instead of being a visit of its own.
    response.end(
      `<script>onload = () => setTimeout(() => location = '/restless-${Number(left) - 1}')</script>`,
    )
    return
  }
  // `firstWidth` is taken while the page is being read, so it tells the width that the page
  // started with and not one it was given later. The link covers the whole page, so a click
  // anywhere follows it.
  response.end(`<title>${url}</title><script>firstWidth = innerWidth</script>
    <a href="/next" style="position: fixed; inset: 0">Some words</a>`)
})
const id = crypto.randomUUID()
const box = { x: 300, y: 200, width: 500, height: 300 }
let app: DrivenApp
let window: DrivenWindow
let origin: string
let scope: object

/**
 * The words are written into the expression as JSON, so only plain data can be passed, and strings
 * need no quotes of their own.
 */
const ask = <Value>(member: string, ...words: unknown[]) =>
  window.evaluate<Value>(`quilfen.${member}(${words.map(word => JSON.stringify(word)).join()})`)
const create = (browserId: string, url: string, bounds: object = box) =>
  ask<Record<string, unknown>>('createBrowserView', browserId, url, bounds, scope)
const told = () => window.evaluate<BrowserViewEvent[]>('told')
const untilAt = (url: string) => untilTold({ type: 'changed', page: expect.objectContaining({ url }) })
/**
 * Looks through all events since the list was last emptied, not just new ones. An event that came
 * before the question is therefore not missed.
 */
const untilTold = (event: object) => expect.poll(told).toContainEqual(expect.objectContaining(event))

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  app = await launchApp()
  window = await connectedWindow(app)
  const { serviceId } = await ask<{ serviceId: string }>('getSnapshot')
  scope = { serviceId, browserProfileId: null, local: true }
  // The pane has the same place and size as `box`, and its anchor name carries the id of the view.
  await window.evaluate(`{
    globalThis.told = []
    quilfen.onBrowserViewEvent(event => told.push(event))
    const pane = document.createElement('div')
    pane.style.cssText = 'position: fixed; left: 300px; top: 200px; width: 500px; height: 300px; anchor-name: --browser-${id}'
    document.documentElement.append(pane)
  }`)
})
afterAll(() => void server.close())
beforeEach(async () => {
  visits.length = 0
  // The listener looks `told` up by name at each event, so it goes on with the new array.
  await window.evaluate('told = []')
})

test('what is no page’s place is refused', async () => {
  await expect(create('short', `${origin}/`)).rejects.toThrow('Browser id is invalid.')
  await expect(create(id, `${origin}/`, { ...box, width: 0 })).rejects.toThrow('Browser bounds are invalid.')
  await expect(create(id, 'file:///etc/passwd')).rejects.toThrow('Only HTTP(S) browser URLs are supported.')
  // A valid id without a view. It also shows that the refused attempts above have left none
  // behind.
  await expect(ask('focusBrowserView', id)).rejects.toThrow('Browser view is unavailable.')
})

test('a page follows its tab without telling it where a site has sent it on', async () => {
  const tab = async () => {
    const { browserSessionsJson } = await ask<{ browserSessionsJson: string[] }>('getSnapshot')
    return JSON.parse(browserSessionsJson[0]!) as { url: string; revision: number }
  }
  // The window shows no tabs of a workspace that it does not know.
  const workspaceId = crypto.randomUUID()
  // Saves the tab as any computer could. `revision` is the one that the change builds on, and the
  // saved tab has the next: `lead` with 0 gives revision 1, the click below makes it 2, and so the
  // next call passes 2 and the last one 3.
  const lead = async (url: string, revision: number) => {
    const [title, closed, reviewStateJson, placementJson] = ['', false, '{}', 'null']
    const record = { id, workspaceId, revision, url, title, closed, reviewStateJson, placementJson }
    const agent = { reviewAgentPaneId: null, reviewAgentId: null, reviewRevision: 0, browserProfileId: null }
    const { serviceId } = scope as { serviceId: string }
    await ask('saveBrowserSession', serviceId, { ...record, ...agent }, revision)
  }
  await lead(`${origin}/moving`, 0)
  // Two calls for one id at the same time must end in one page. Both get the first address, and
  // `/other` is missing from the requests below.
  const [first, second] = await Promise.all([create(id, `${origin}/moving`), create(id, `${origin}/other`)])
  expect([first, second]).toMatchObject([{ url: `${origin}/moving` }, { url: `${origin}/moving` }])
  await ask('setBrowserViewVisible', id, true)
  await untilAt(`${origin}/fresh-1`)
  const site = await app.embedded('webview')
  expect(await site.evaluate('firstWidth')).toBe(500)
  // Creating the view again gives the page as it stands, already sent on, and makes no further
  // request.
  expect(await create(id, `${origin}/moving`)).toMatchObject({ url: `${origin}/fresh-1` })
  expect(visits.filter(url => url !== '/favicon.ico')).toEqual(['/moving', '/fresh-1'])
  // The redirect has not been written to the tab, which keeps its address and its revision. The
  // user's click below is written, and so counts as a revision.
  expect(await tab()).toMatchObject({ url: `${origin}/moving`, revision: 1 })

  await window.click('.shell-site')
  await untilAt(`${origin}/next`)
  await expect
    .poll(() => ask('listBrowserHistory'))
    .toMatchObject([{ title: '/next' }, { title: '/fresh-1' }])
  await expect.poll(tab).toMatchObject({ url: `${origin}/next`, revision: 2 })
  // Another computer.
  await lead(`${origin}/elsewhere`, 2)
  await untilAt(`${origin}/elsewhere`)

  // The same tab in a second window is no second visit.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  // The second start hands its words to the running application and exits, so the new window is
  // found through `app`.
  const beside = (await app.windows(2))[1]!
  const words = [id, `${origin}/elsewhere`, box, scope].map(word => JSON.stringify(word)).join()
  // For a view that is there already, this call only tells its state. The first call opens the
  // page in the second window, which is why one is made before the requests are counted.
  const isLoading = () =>
    beside.evaluate(`quilfen.createBrowserView(${words}).then(({ loading }) => loading)`)
  await isLoading()
  // The server sees one request from each window, yet the history below has a single entry for
  // them.
  await expect.poll(() => visits.filter(url => url === '/elsewhere')).toHaveLength(2)
  await expect.poll(isLoading).toBe(false)
  expect(await ask('listBrowserHistory')).toMatchObject([
    { title: '/elsewhere' },
    { title: '/next' },
    { title: '/fresh-1' },
  ])

  // Whoever uses the second one is not led away by a site that goes on by itself in the first.
  const reload = `quilfen.reloadBrowserView('${id}', false)`
  // The order counts: `beside` comes last and so is the window that was used last when the site
  // moves on in the other.
  for (const user of [window, beside]) await user.evaluate(reload)
  await expect.poll(isLoading).toBe(false)
  await site.evaluate(`location.href = '/logged-out'`)
  await untilAt(`${origin}/logged-out`)
  await lead(`${origin}/elsewhere`, 3)
  await beside.pressCloseButton()
  // Its page has gone before it.
  await expect.poll(() => app.windows()).toHaveLength(1)
})

test('find, the address and the commands of the window work from within a site', async () => {
  // The keys below go to whatever has the focus, so the site must have it before any is pressed.
  await ask('focusBrowserView', id)
  const site = await app.embedded('webview')
  await site.waitUntil('document.hasFocus()')
  await site.evaluate(`{ seen = []; addEventListener('keydown', event => seen.push(event.key)) }`)
  // The page says "Some words", so the one match shows that the case of the letters does not
  // matter here.
  await ask('findInBrowserView', id, 'WORDS', true, false)
  await untilTold({ type: 'find-result', activeMatchOrdinal: 1, matches: 1 })
  await window.press('Escape')
  await untilTold({ type: 'close-find-requested' })
  // The site has its key back a moment later, sooner than anybody types.
  await site.evaluate('0')
  await window.press('Escape')
  await window.press('Control+KeyL')
  await untilTold({ type: 'address-focus-requested' })
  await site.waitUntil('!document.hasFocus()')
  // Two Escapes were pressed and the site heard one: the first closed the search. Of Control and L
  // it heard Control only, since the window took the rest as its own command.
  expect(await site.evaluate('seen')).toEqual(['Escape', 'Control'])
})

test('finding scrolls to the words, however long the text around them is', async () => {
  const site = await app.embedded('webview')
  await site.evaluate(`{
    const log = document.body.appendChild(document.createElement('pre'))
    log.textContent = 'start' + '\\n'.repeat(500) + 'end'
  }`)
  // Start and end are 500 lines apart in a single text, so scrolling to the element that holds it
  // would not be enough. The view must come within 100 pixels of the bottom, and for "start"
  // within 100 of the top.
  await ask('findInBrowserView', id, 'end', true, false)
  await untilTold({ type: 'find-result', activeMatchOrdinal: 1, matches: 1 })
  expect(await site.evaluate('scrollY + innerHeight + 100 > document.documentElement.scrollHeight')).toBe(
    true,
  )
  await ask('findInBrowserView', id, 'start', true, false)
  await site.waitUntil('scrollY < 100')
  await ask('stopFindingInBrowserView', id)
  // The matches are marked through the CSS highlight registry, and ending the search has to empty
  // it.
  await site.waitUntil('CSS.highlights.size === 0')
})

test('words are found in frames and web components, and only where they can be seen or unfolded', async () => {
  const site = await app.embedded('webview')
  // Six of these can be found: the paragraph, the frame, the word split by an `<i>` in the shadow
  // root, the closed details, the `until-found` paragraph and the summary. The two that are
  // plainly `hidden` do not count.
  await site.evaluate(`{
    document.body.innerHTML = \`<p>needle</p><iframe srcdoc="needle"></iframe><span></span>
      <details>needle<b hidden>needle</b></details><p hidden="until-found">needle</p><p hidden>needle</p>
      <details><summary>needle</summary></details>\`
    document.querySelector('span').attachShadow({ mode: 'open' }).innerHTML = 'a <i>need</i>le'
    new Promise(resolve => (document.querySelector('iframe').onload = resolve))
  }`)
  // A frame can be searched a moment after it has loaded.
  await expect
    .poll(async () => {
      // Searches anew at each try, because a search made before the frame was ready would never
      // count it.
      await ask('findInBrowserView', id, 'needle', true, false)
      return told()
    })
    .toContainEqual(expect.objectContaining({ activeMatchOrdinal: 1, matches: 6 }))
  // With the last argument true, a search goes on to the next match, so five steps lead from the
  // first to the sixth.
  for (const match of [2, 3, 4, 5, 6]) {
    await ask('findInBrowserView', id, 'needle', true, true)
    await untilTold({ type: 'find-result', activeMatchOrdinal: match, matches: 6 })
  }
  await site.waitUntil(`document.querySelectorAll('details[open], [hidden]').length === 3`)
})

test('a site that never rests does not take the place of all that the user has visited', async () => {
  await ask('navigateBrowserView', id, `${origin}/restless-12`)
  await untilAt(`${origin}/restless-0`)
  const history = await ask<{ url: string; isUnasked?: true }[]>('listBrowserHistory')
  // These are entries of the history. Within this test the name hides the server's list of
  // requests.
  const visits = history.filter(({ url }) => url.includes('/restless'))
  // Thirteen pages were shown, from `/restless-12` down to `/restless-0`, but ten entries remain.
  // The newest come first: nine that nobody asked for, and at the end the one that the user did.
  expect(visits.map(({ isUnasked }) => isUnasked)).toEqual([...Array(9).fill(true), undefined])
})

test('a page has a zoom of its own, with a map beside it, until it is loaded anew', async () => {
  const site = await app.embedded('webview')
  const zoomed = (scale: number) => ({ overview: expect.objectContaining({ scale }) })
  await ask('navigateBrowserView', id, `${origin}/zoomed`)
  await ask('focusBrowserView', id)
  await site.waitUntil('document.hasFocus()')
  await window.press('Control+Equal')
  await untilTold(zoomed(1.2))
  await window.waitUntil(`document.querySelector('.shell-site > img').naturalWidth === 172`)
  // Another host, and yet the same page.
  await ask('navigateBrowserView', id, `${origin.replace('127.0.0.1', 'localhost')}/there`)
  // At a zoom of 1.2 the pane's 500 pixels are 417 for the page. As `firstWidth` is taken at the
  // start, the new page had the zoom from the beginning and was not resized afterwards.
  expect(await site.evaluate('firstWidth')).toBe(417)
  await window.waitFor('.shell-site > img')
  await ask('navigateBrowserView', id, `${origin}/drawing`)
  await window.waitFor('.shell-site > img')
  // A reload, here by the site itself, ends what the navigations above have kept: the scale is 1
  // again, the width 500, and the map goes.
  await site.evaluate('void location.reload()')
  await untilTold(zoomed(1))
  await site.waitUntil('innerWidth === 500')
  await window.waitForGone('.shell-site > img')
})

test('a server that does not answer is named, and its page comes as soon as it can', async () => {
  const url = `${origin}/late`
  const port = Number(new URL(origin).port)
  // `close` calls back only when every connection has ended, and kept-alive ones would hold it up,
  // so they are cut after it has stopped taking new ones.
  await new Promise(resolve => {
    server.close(resolve)
    server.closeAllConnections()
  })
  await ask('navigateBrowserView', id, url)
  const loadError = { code: -102, description: 'ERR_CONNECTION_REFUSED' }
  await untilTold({ type: 'changed', page: expect.objectContaining({ url, loadError }) })
  // Listens at the old port again, since the address of the page must stay the same for the second
  // attempt.
  await new Promise<void>(resolve => server.listen(port, '127.0.0.1', resolve))
  await ask('navigateBrowserView', id, url)
  await untilTold({ type: 'changed', page: expect.objectContaining({ url, loadError: null }) })
})

test('no site makes the address bar lead to what its user has not chosen', async () => {
  await ask('navigateBrowserView', id, `${origin}/opener`)
  await untilAt(`${origin}/opener`)
  const site = await app.embedded('webview')
  // The user's click is real, but the site decides what it opens: the link is changed to lead to a
  // new window and another address just before.
  await site.evaluate(`Object.assign(document.querySelector('a'), { target: '_blank', href: '/opened' })`)
  await window.click('.shell-site')
  // The visit is kept in the history, but marked as one that the user has not asked for.
  const opened = expect.objectContaining({ url: `${origin}/opened`, isUnasked: true })
  await expect.poll(() => ask('listBrowserHistory')).toContainEqual(opened)
})
