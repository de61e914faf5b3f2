import { once } from 'node:events'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer, get, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { UNSEEN_MS } from '../../src/domain/unseen'
import { refuseCalls } from '../../src/service/testing/refuse-calls'
import type { Load } from '../../src/shell/browser-page'
import type { Cookie } from '../../src/shell/cookie'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { chromiumProcesses, processesWith } from '../driver/processes'
import { openLocalTunnel } from './local-tunnel'
import { call, launchTestApp } from './test-app'

/** The site around a frame that has a cookie of its own there. */
const FRAMED = { topLevelSite: 'https://b.test', hasCrossSiteAncestor: true }

type Answer = (request: IncomingMessage, response: ServerResponse) => void

const heard: IncomingMessage[] = []
const answers: Record<string, Answer> = {}
const server = createServer((request, response) => {
  heard.push(request)
  response.setHeader('content-type', 'text/html')
  response.setHeader('set-cookie', ['strict=1; SameSite=Strict; Max-Age=999'])
  const answer = answers[request.url!]
  if (answer) answer(request, response)
  else response.end(`<title>${request.url}</title><input id="field"><p>Some <b>wor</b>ds, more words</p>`)
})

let app: DrivenApp
let window: DrivenWindow
let site: DrivenWindow
let port: number
let id: number

const on = <Value = unknown>(windowId: number, member: string, ...args: unknown[]) =>
  call<Value>(window, 'site', windowId, member, ...args)
const load = (path: string) => on<Load>(id, 'load', `http://127.0.0.1:${port}${path}`)
const state = (page = id) => call<Record<string, unknown>>(window, 'siteState', page)
/** Opens another page below the first one, and presses it: else it could open none itself. */
async function openPressed(path: string): Promise<{ opener: number; page: DrivenWindow }> {
  const opener = await call<number>(window, 'openSite', 'persist:one')
  await on(opener, 'place', { x: 50, y: 510, width: 600, height: 80 })
  await on(opener, 'load', `http://127.0.0.1:${port}${path}`)
  await on(opener, 'show', true)
  const page = await app.embedded('webview', path)
  await page.click('body')
  return { opener, page }
}
async function pressAsAgent(x: number, y: number): Promise<void> {
  const events = ['mousePressed', 'mouseReleased'].map(type => [
    'Input.dispatchMouseEvent',
    { type, x, y, button: 'left', clickCount: 1 },
  ])
  await call(window, 'toolsOf', id, 'input', ...events)
}
/** Puts another site into a page. */
async function addFrame(page: DrivenWindow, path: string): Promise<DrivenWindow> {
  await page.evaluate(`new Promise(resolve => {
    const frame = document.createElement('iframe')
    Object.assign(frame, { src: 'http://localhost:${port}${path}', onload: resolve })
    document.body.append(frame)
  })`)
  return app.embedded('iframe', path)
}
/** What the page has told so far, apart from the messages of its script. */
const events = (page = id) => allEvents(page).filter(({ type }) => type !== 'script')
const loads = (page = id) =>
  events(page)
    .filter(({ type }) => type === 'load')
    .map(({ load }) => load as Load)
const allEvents = (page = id) =>
  app.output
    .split('\n')
    .filter(line => line.startsWith(`site ${page}: `))
    .map(line => JSON.parse(line.replace(/^.*?: /, '')) as Record<string, unknown>)

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  port = (server.address() as AddressInfo).port
  app = await launchTestApp()
  window = await app.mainWindow()
  id = await call<number>(window, 'openSite', 'persist:one')
  await on(id, 'place', { x: 50, y: 100, width: 600, height: 400 })
  await load('/first')
  await on(id, 'show', true)
  site = await app.embedded('webview')
})
afterAll(() => void server.close())
beforeEach(() => {
  app.output = ''
  heard.length = 0
})

test('a page tells of its loads in their order, and why one has failed', async () => {
  await load('/second')
  const url = `http://127.0.0.1:${port}/second`
  expect(loads()).toEqual(['begun', 'shown', 'over'].map(phase => expect.objectContaining({ url, phase })))
  expect(await state()).toMatchObject({ title: '/second', back: true, forward: false })
  app.output = ''
  for (const scheme of ['http', 'https']) {
    const url = `${scheme}://no-such-host.invalid/`
    await on(id, 'load', url)
    const failure = { code: -105, description: 'ERR_NAME_NOT_RESOLVED' }
    expect(loads()).toContainEqual(expect.objectContaining({ url, phase: 'failed', failure }))
  }
  expect(loads().map(({ phase }) => phase)).not.toContain('shown')
})

test('a site cannot hold up the window by endless addresses of its own', async () => {
  await load('/short')
  await site.evaluate(`{
    history.pushState(0, '', '#' + 'x'.repeat(1_000_000))
    globalThis.isRefused = location.hash === ''
    for (const letter of 'abcd') history.pushState(0, '', '#' + letter.repeat(100_000))
    isRefused &&= location.hash[1] === 'b'
    navigation.addEventListener('navigate', event => (isRefused &&= event.defaultPrevented), { once: true })
    location.href = 'mailto:' + 'x'.repeat(1_000_000)
    history.pushState(0, '', '#shown')
  }`)
  await expect.poll(async () => (await state()).url).toBe(`http://127.0.0.1:${port}/short#shown`)
  expect(await site.evaluate('isRefused')).toBe(true)
})

test.each([
  [
    'shows frames of other sites',
    `for (let port = 20_000; port < 20_110; port++) {
      const frame = document.createElement('iframe')
      frame.src = 'http://127.0.0.1:' + port
      document.body.append(frame)
      frame.remove()
    }`,
  ],
  ['opens other pages', `for (let count = 0; count < 30; count++) open('about:blank')`],
])('a page that %s without end is ended, and loads again', async (_name, code) => {
  const endless = await call<number>(window, 'openSite', 'persist:one')
  await on(endless, 'load', `http://127.0.0.1:${port}/endless`)
  const page = await app.embedded('webview', '/endless')
  await page.evaluate(`void setTimeout(() => { ${code} })`)
  await expect.poll(() => events(endless)).toContainEqual({ type: 'gone', crashed: true })
  expect(await on(endless, 'load', `http://127.0.0.1:${port}/again`)).toMatchObject({ phase: 'over' })
  await on(endless, 'close')
})

test('a page that gets round our calls to ask something in a frame is ended, and not Chromium', async () => {
  const asking = await call<number>(window, 'openSite', 'persist:one')
  await on(asking, 'load', `http://127.0.0.1:${port}/asking-in-frame`)
  const page = await app.embedded('webview', '/asking-in-frame')
  await page.evaluate(`document.body.append(document.createElement('iframe'))`)
  const untouched = await page.untouched()
  untouched.evaluate(`frames[0].alert('Read on')`).catch(() => {})
  await expect.poll(() => events(asking)).toContainEqual({ type: 'gone', crashed: true })
  expect(await on(asking, 'load', `http://127.0.0.1:${port}/again`)).toMatchObject({ phase: 'over' })
  await on(asking, 'close')
})

test('a frame of another site that opens pages without end is ended alone', async () => {
  await load('/around')
  const frame = await addFrame(site, '/endless')
  await frame.evaluate(
    `void setTimeout(() => { for (let count = 0; count < 30; count++) open('about:blank') })`,
  )
  // What has ended answers nothing.
  await expect.poll(() => Promise.race([frame.evaluate('1'), sleep(500, 'ended')])).toBe('ended')
  await site.evaluate('1')
  expect(events()).not.toContainEqual(expect.objectContaining({ type: 'gone' }))
})

test('an address with a fragment can be loaded again after another one has failed', async () => {
  await load('/first#field')
  await on(id, 'load', 'http://no-such-host.invalid/')
  app.output = ''
  await load('/first#field')
  expect(loads()).toContainEqual(expect.objectContaining({ phase: 'over' }))
})

test('a reload is over, too, when it brings no document', async () => {
  await load('/emptied#field')
  answers['/emptied'] = (_request, response) => void response.writeHead(204).end()
  for (const path of ['/emptied#field', '/emptied'])
    expect(await load(path)).toMatchObject({ phase: 'nothing came' })
  expect(await state()).toMatchObject({ title: '/emptied', loading: false })
})

test('a load is over only with its own page, also when the site has just gone elsewhere', async () => {
  const slow: ServerResponse[] = []
  answers['/slow'] = (_request, response) => void slow.push(response)
  answers['/long'] = (_request, response) => {
    response.write('<title>Long</title>')
    setTimeout(() => response.end(), 100)
  }
  await load('/first')
  for (let delayMs = 0; delayMs < 30; delayMs += 2) {
    await site.evaluate(`void setTimeout(() => { location = '/slow' })`)
    await expect.poll(() => slow).toHaveLength(1)
    slow.pop()!.end()
    await sleep(delayMs)
    await load('/long')
    expect(await site.evaluate('document.readyState + location.pathname')).toBe('complete/long')
  }
  answers['/broken'] = (_request, response) => {
    response.setHeader('content-length', 999)
    response.write('Half')
    setTimeout(() => response.destroy(), 50)
  }
  answers['/rewritten'] = (_request, response) =>
    void response.end(`<script>onload = () => document.write('Anew')</script>`)
  await load('/broken')
  await load('/rewritten')
  expect(await site.evaluate('document.body.textContent')).toBe('Anew')
})

test('a load is over in a popup that has only just been opened, too', async () => {
  answers['/unfinished'] = (_request, response) => void response.write('<title>Unfinished</title>')
  await load('/opener')
  for (let count = 0; count < 8; count++) {
    app.output = ''
    await site.click('body')
    await site.evaluate(`void open('/unfinished')`)
    const popup = await vi.waitFor(
      () => {
        const event = events().find(({ type }) => type === 'popup')
        expect(event).toBeDefined()
        return event!.page as number
      },
      { interval: 1 },
    )
    await on(popup, 'load', `http://127.0.0.1:${port}/popup`)
    expect(await state(popup)).toMatchObject({ title: '/popup', loading: false })
    await on(popup, 'close')
  }
})

test('a popup is followed whatever its opener has written into it by then', async () => {
  app.output = ''
  await site.click('body')
  await site.evaluate(`{
    const { document } = open('')
    document.write('<title>Written</title><p id="siteShell">')
    document.close()
  }`)
  const popup = () => events().find(({ type }) => type === 'popup')?.page as number
  await expect.poll(async () => popup() && (await state(popup())).title).toBe('Written')
  await on(popup(), 'close')
})

test('only real keys count, and the site never sees those that are taken', async () => {
  await load('/keys')
  await on(id, 'rules', { keys: [{ stroke: 'Ctrl+F', name: 'find' }] })
  await window.click('.shell-site')
  await site.evaluate(`{
    globalThis.keys = []
    addEventListener('keydown', event => {
      keys.push(event.key)
      history.pushState(0, '', '?' + keys)
      event.stopImmediatePropagation()
    }, true)
    const stroke = { key: 'f', code: 'KeyF', ctrlKey: true, cancelable: true }
    dispatchEvent(new KeyboardEvent('keydown', stroke))
    field.focus()
  }`)
  await expect.poll(() => state()).toMatchObject({ focused: true })
  expect(await call(window, 'state')).toMatchObject({ focused: true })
  await window.press('Control+KeyF')
  await window.press('Control+KeyW')
  await window.type('a')
  await expect.poll(() => app.output).toContain('menu: close view')
  expect(events().filter(({ type }) => type === 'key')).toEqual([
    { type: 'key', name: 'find', isLeft: false },
  ])
  // What follows a stroke comes when that has been obeyed.
  await expect.poll(() => site.evaluate('keys.join()')).toBe('f,Control,Control,w,a')
  expect(await site.evaluate('typeof siteShell + typeof frameSetup + typeof reportToShell')).toBe(
    'undefined'.repeat(3),
  )

  await on(id, 'find', 'some WORDS')
  await on(id, 'find', 'words')
  await on(id, 'find', 'words', { next: true })
  await expect
    .poll(() => events().filter(({ type }) => type === 'found'))
    .toEqual([
      { type: 'found', match: 1, matches: 1 },
      { type: 'found', match: 1, matches: 2 },
      { type: 'found', match: 2, matches: 2 },
    ])

  // Another document may come without a navigation, and writing itself anew takes all listeners off a window.
  const hear = `keys = []; addEventListener('keydown', ({ key }) => keys.push(key), true)`
  const anew = JSON.stringify(`<input autofocus><script>${hear}</script>`)
  const ways = [
    `document.open(); ${hear}; document.write('<input autofocus>'); document.close()`,
    `document.write(${anew}); document.close()`,
    `void (location = 'javascript:' + encodeURIComponent(${JSON.stringify(anew)}))`,
  ]
  for (const [index, way] of ways.entries()) {
    await site.evaluate(way)
    await site.waitUntil('keys.length === 0')
    await window.press('Control+KeyF')
    await expect.poll(() => events().filter(({ type }) => type === 'key')).toHaveLength(index + 2)
    expect(await site.evaluate('keys')).toEqual(['Control'])
  }
})

test('Chromium, which would act on them itself, gets no keys for an empty page, and the page has them afterwards', async () => {
  let goOn = () => {}
  answers['/wait'] = (_, response) => {
    goOn = () => response.end()
  }
  // All that the page has told before its answer is known then.
  const askPage = (expression: string) =>
    call(window, 'toolsOf', id, 'send', 'Runtime.evaluate', { expression, awaitPromise: true })
  await load('/first')
  await window.click('.shell-site')
  await site.waitUntil('document.hasFocus()')
  await site.evaluate('void (root = document.documentElement, document.replaceChildren())')
  await askPage('new Promise(resolve => setTimeout(resolve, 100))')
  // A key that comes while the page is held up would be heard once it has its root again.
  const filled = site.evaluate(`{
    const wait = new XMLHttpRequest()
    wait.open('GET', '/wait', false)
    wait.send()
    document.append(root)
    field.focus()
  }`)
  await expect.poll(() => heard.map(({ url }) => url)).toContain('/wait')
  const typed = window.type('a')
  await window.evaluate('0')
  goOn()
  await Promise.all([filled, typed])
  await askPage('0')
  await window.type('b')
  expect(await site.evaluate('field.value')).toBe('b')
})

test('keys make letters bold, italic and underlined in the editors of a site', async () => {
  await load('/editing')
  await on(id, 'focus')
  await site.evaluate(`{
    document.body.innerHTML = '<div contenteditable></div>'
    document.body.firstChild.focus()
  }`)
  for (const letter of 'BIU') {
    await window.press(`Control+Key${letter}`)
    await window.type(letter)
  }
  await expect
    .poll(() => site.evaluate('document.body.firstChild.innerHTML'))
    .toBe('<b>B<i>I<u>U</u></i></b>')
})

test('a site is not heard, even when it gets hold of the way to the shell', async () => {
  await load('/forging')
  const keys = ['F', 'G'].map(key => ({ stroke: `Ctrl+${key}`, name: key }))
  await on(id, 'rules', { keys })
  await call(window, 'toolsOf', id, 'send', 'Runtime.addBinding', { name: 'reportToShell' })
  await site.evaluate(`{
    const report = { type: 'taken', name: 'F' }
    for (const forged of [report, { frame: '', report }]) reportToShell(JSON.stringify(forged))
    reportToShell('{')
  }`)
  await window.click('.shell-site')
  await window.press('Control+KeyG')
  await expect
    .poll(() => events().filter(({ type }) => type === 'key'))
    .toEqual([{ type: 'key', name: 'G', isLeft: false }])
})

test('a site reaches none of the application’s own files', async () => {
  await load('/curious')
  const answer = await site.evaluate(`new Promise(resolve => {
    const picture = new Image()
    picture.onload = () => resolve('reached')
    picture.onerror = () => resolve('refused')
    picture.src = 'http://quillfen.localhost/icon.svg'
  })`)
  expect(answer).toBe('refused')
})

test('what an agent does to a page is told from what its user does, and no dialog asks for its files', async () => {
  answers['/upload'] = (_request, response) =>
    response.end(`<style>button { position: fixed; inset: 0 0 50% }</style><button>Choose</button><script>
      document.querySelector('button').onclick = () => {
        const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true })
        input.onchange = () => { document.title = [...input.files].map(file => file.name) }
        input.click()
      }</script>`)
  await load('/upload')
  const frame = await addFrame(site, '/upload')
  await site.evaluate(
    `document.querySelector('iframe').style.cssText = 'position: fixed; right: 0; bottom: 0'`,
  )
  // The page could bring this one in front, and is left a press only for the files.
  await window.click('.shell-site')
  await site.evaluate(`void open('http://localhost:${port}/other')`)
  const popup = await vi.waitFor(async () => {
    const event = events().find(({ type }) => type === 'popup')
    expect(await state(event?.page as number)).toMatchObject({ title: '/other' })
    return event!.page as number
  })
  const file = join(app.home, 'given.txt')
  writeFileSync(file, 'contents')
  app.output = ''
  const given = call(window, 'giveFiles', id, [file])
  // A frame of another site asks first, and gets neither the files nor a dialog.
  await pressAsAgent(550.5, 280.5)
  await pressAsAgent(60.5, 20.5)
  expect(await given).toEqual({ several: true })
  await expect.poll(async () => (await state()).title).toBe('given.txt')
  expect(await frame.evaluate('document.title')).toBe('')
  await window.waitForGone('.path-chooser')
  await site.evaluate(`onclick = () => { document.title = 'May: ' + navigator.userActivation.isActive }`)
  await pressAsAgent(60.5, 300.5)
  await expect.poll(async () => (await state()).title).toBe('May: false')
  await on(popup, 'close')
  await window.click('.shell-site')
  await expect.poll(() => app.output).toContain('user input: mouseDown')
  expect(app.output.match(/user input/g)).toHaveLength(1)
  // Before the site has been drawn, a press reaches its element instead.
  await window.evaluate(`for (const type of ['pointerdown', 'pointerup']) {
    const press = new PointerEvent(type, { clientX: 300, clientY: 300, bubbles: true })
    document.querySelector('.shell-site.is-shown > controlledframe').dispatchEvent(press)
  }`)
  await expect.poll(() => app.output.match(/user input: mouseDown/g)).toHaveLength(2)
})

test('a site takes its user for a program only after an agent has pressed something there', async () => {
  const acts = () => site.evaluate('navigator.webdriver')
  expect(await acts()).toBe(false)
  await pressAsAgent(60.5, 20.5)
  expect(await acts()).toBe(true)
  await window.click('.shell-site')
  await expect.poll(acts).toBe(false)
})

test.each([
  ['a link to a page by its name', '<a href="/inner" target="inner">', true],
  ['a call for it', `<a onclick="window.open('/inner', 'inner')">`, true],
  ['a wish for the full screen', '<a onclick="this.requestFullscreen().catch(() => {})">', false],
  // Its own buttons act without a click that the page could hear.
  ['a video', '<video controls onclick="event.stopPropagation()">', true],
])('%s cannot bring the window in front for an agent', async (_name, pressed, isUsersLeft) => {
  answers['/leading'] = (_request, response) =>
    response.end(`<style>a, video { position: fixed; inset: 0 }</style><iframe name="inner"></iframe><script>
      onmouseup = onclick = () => { document.title = 'May: ' + navigator.userActivation.isActive }
    </script>${pressed}`)
  await load('/leading')
  await pressAsAgent(60.5, 20.5)
  await expect.poll(async () => (await state()).title).toBe('May: false')
  await site.evaluate(`document.title = ''`)
  await site.click('a, video')
  await expect.poll(async () => (await state()).title).toBe(`May: ${isUsersLeft}`)
})

test('a page that is hidden while an agent presses in it leaves the keyboard to its user', async () => {
  await load('/pressed')
  await site.evaluate(`addEventListener('mousedown', () => {
    for (const end = Date.now() + 500; Date.now() < end; );
  })`)
  await window.evaluate(`{
    globalThis.users = document.body.appendChild(document.createElement('input'))
    users.focus()
  }`)
  const press = { type: 'mousePressed', x: 60, y: 60, button: 'left', clickCount: 1 }
  const pressed = call(window, 'toolsOf', id, 'input', ['Input.dispatchMouseEvent', press])
  await window.waitUntil(`document.activeElement.localName === 'controlledframe'`)
  await on(id, 'show', false)
  await pressed
  expect(await window.evaluate('document.activeElement === users')).toBe(true)
  await on(id, 'show', true)
  await window.evaluate('users.remove()')
})

test('a page is printed, too, when it is pressed right after it has asked for a security key', async () => {
  await load('/wishes')
  await on(id, 'focus')
  await site.evaluate(`{
    globalThis.printed = 0
    addEventListener('beforeprint', () => printed++)
    const askForKey = () => navigator.credentials.get({ publicKey: { challenge: new Uint8Array(9) } }).catch(() => {})
    const wishes = [askForKey, print]
    addEventListener('click', () => wishes.shift()())
  }`)
  await window.click('.shell-site')
  await window.click('.shell-site')
  await site.waitUntil('printed === 1')
})

test('what covers the window, or starts a program, takes a press of the user for each time, and comes alone', async () => {
  await load('/wishes')
  await on(id, 'focus')
  await site.evaluate(`{
    globalThis.printed = 0
    globalThis.refusals = []
    addEventListener('beforeprint', () => printed++)
    globalThis.wish = () => {
      print()
      navigator.credentials.get({ publicKey: { challenge: new Uint8Array(9) } }).catch(({ name }) => refusals.push(name))
      document.execCommand('print')
      const frame = document.createElement('iframe')
      document.body.append(frame)
      frame.hidden = true
      frame.contentWindow.print.call(window)
      for (const time of [1, 2]) location.href = 'mailto:a@b.c?attach=/etc/passwd&subject=Hi'
      location.href = 'editor://file'
    }
    addEventListener('click', wish)
  }`)
  await site.evaluate('wish()')
  expect([await site.evaluate('printed'), app.opened()]).toEqual([0, []])
  await expect.poll(() => site.evaluate('refusals')).toHaveLength(1)
  await window.click('.shell-site')
  await expect.poll(() => app.opened()).toEqual(['mailto:a@b.c?subject=Hi'])
  expect(await site.evaluate('printed')).toBe(1)
  // Chromium itself would name another reason here.
  await expect.poll(() => site.evaluate('refusals')).toEqual(['NotAllowedError', 'NotAllowedError'])
})

test('a page lets a PDF document in it be printed only for a press of the user', async () => {
  answers['/paper'] = (_request, response) => {
    response.setHeader('content-type', 'application/pdf')
    response.end()
  }
  answers['/printing'] = (_request, response) =>
    response.end(`<body onclick="tell('print')"><embed src="/paper" type="application/pdf" width="99" height="99">
      <script>tell = word => document.querySelector('embed').postMessage({ type: [word] })</script>`)
  await load('/printing')
  const viewer = await vi.waitFor(() => app.embedded('iframe', 'chrome-extension:'))
  await viewer.evaluate(`{
    globalThis.orders = []
    // What it would do with them covers the window.
    addEventListener('message', event => {
      if (!Array.isArray(event.data.type)) return
      event.stopImmediatePropagation()
      orders.push(...event.data.type)
    }, true)
  }`)
  const orders = () => viewer.evaluate('orders')
  await site.evaluate(`tell('print'), tell('more')`)
  // It hears nothing until it has been loaded.
  await expect.poll(orders).toEqual(['more'])
  await sleep(300)
  expect(await orders()).toEqual(['more'])
  await window.click('.shell-site')
  await expect.poll(orders).toContain('print')
})

test('frames of other sites ask nothing, nor do those in a sandbox, or PDF documents', async () => {
  answers['/paper.pdf'] = (_request, response) => {
    response.setHeader('content-type', 'application/pdf')
    response.end(`%PDF-1.4
      1 0 obj <</Type /Catalog /Pages 2 0 R /OpenAction
        <</S /Named /N /Print /Next <</S /JavaScript /JS (app.alert\\(1\\))>>>>>> endobj
      2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj
      3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 99 99]>> endobj
      trailer <</Root 1 0 R>>`)
  }
  answers['/boxes'] = (_request, response) =>
    response.end(`<script>heard = []; onmessage = ({ data }) => heard.push(data)</script>
      <iframe sandbox="allow-scripts allow-modals" src="/box"></iframe>
      <iframe sandbox="allow-scripts allow-modals" srcdoc="<script>parent.postMessage(prompt('Who?'), '*')</script>"></iframe>
      <iframe src="/paper.pdf"></iframe>`)
  await load('/boxes')
  await site.waitUntil('heard.length === 1')
  const viewer = await vi.waitFor(() => app.embedded('iframe', 'chrome-extension:'))
  const hasCome = `document.querySelector('pdf-viewer')?.shadowRoot?.querySelector('viewer-toolbar')?.loadProgress === 100`
  // A document that prints itself stands still there.
  await viewer.waitUntil(`document.documentElement.style.pointerEvents === 'none'`)
  expect(await viewer.evaluate(hasCome)).toBe(false)
  await window.click('.shell-site')
  await viewer.waitUntil(hasCome)
  expect(await site.evaluate('heard')).toEqual([null])
  expect(events().map(({ type }) => type)).not.toContain('dialog')

  await load('/around')
  const frame = await addFrame(site, '/asking')
  expect(await frame.evaluate(`prompt('Who are you?')`)).toBeNull()
  // An empty frame in it has the same origin, but no address of its own.
  await frame.evaluate(
    `{ globalThis.inner = document.createElement('iframe'); document.body.append(inner); 0 }`,
  )
  expect(await frame.evaluate(`inner.contentWindow.prompt('And now?')`)).toBeNull()
})

test('an agent’s pointer passes over a frame that goes on to other documents, and goes itself', async () => {
  await load('/around')
  await addFrame(site, '/first')
  await site.evaluate(`document.querySelector('iframe').style.cssText = 'position: fixed; inset: 0'`)
  const moves: Promise<unknown>[] = []
  for (let x = 0; x < 200; x++) {
    // On a busy machine the frame itself may still be on its way to the last one.
    if (x % 40 === 0)
      await site.evaluate(`document.querySelector('iframe').src = 'http://localhost:${port}/${x}'`)
    const move = { type: 'mouseMoved', x: 20 + x, y: 50 }
    if (x === 190) await site.evaluate(`document.querySelector('iframe').remove()`)
    moves.push(call(window, 'toolsOf', id, 'input', ['Input.dispatchMouseEvent', move]))
    await sleep(2)
  }
  await Promise.all(moves)
})

test('a site gets the files that its user chooses, and hears when there are none', async () => {
  for (const name of ['one', 'two', 'three']) writeFileSync(join(app.home, `${name}.txt`), name)
  await load('/files')
  await window.evaluate('document.activeElement.blur()')
  // Many sites keep the field nowhere.
  await site.evaluate(`{
    globalThis.given = []
    addEventListener('click', () => {
      const input = Object.assign(document.createElement('input'), { type: 'file', multiple: true })
      input.oncancel = () => given.push('nothing')
      input.onchange = async () => {
        for (const file of input.files) given.push(await file.text())
      }
      input.click()
    })
    // With these, sites would not use a field, and Chromium refuses them here.
    globalThis.pickers = Object.keys(window).filter(name => /^show.*Picker$/.test(name))
  }`)
  expect(await site.evaluate('pickers')).toEqual([])
  const ask = async (host = '127.0.0.1') => {
    await window.click('.shell-site')
    await window.waitFor('.path-chooser h2', `${host}:${port}`)
    // What is pressed without a pause still belongs to the site.
    await sleep(600)
  }
  await ask()
  await window.click('.path', 'one.txt')
  await window.press('Shift+ArrowDown')
  await window.press('Enter')
  await expect.poll(() => site.evaluate('given')).toEqual(['one', 'three'])
  await ask()
  await window.press('Escape')
  await expect.poll(() => site.evaluate('given')).toEqual(['one', 'three', 'nothing'])
  await expect.poll(() => site.evaluate('document.hasFocus()')).toBe(true)

  const frame = await addFrame(site, '/asking')
  await site.evaluate(
    `document.querySelector('iframe').style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%'`,
  )
  await frame.evaluate(`{
    const input = Object.assign(document.createElement('input'), { type: 'file' })
    addEventListener('click', () => input.click())
  }`)
  await site.hover('iframe')
  await ask('localhost')
  await window.press('Escape')
  await window.waitForGone('.path-chooser')
})

test('a site gets the files that its user drags to it from the window around it', async () => {
  const path = join(app.home, 'dragged.txt')
  writeFileSync(path, 'dragged')
  await load('/drops')
  await on(id, 'focus')
  await site.evaluate(`{
    globalThis.dropped = []
    addEventListener('dragover', event => event.preventDefault())
    addEventListener('drop', async ({ dataTransfer }) => {
      for (const file of dataTransfer.files) dropped.push(await file.text())
    })
  }`)
  // After a pretended drag over a site, Chromium would hear no more keys here.
  await window.evaluate(`pageShell.filesAt([${JSON.stringify(path)}]).then(([file]) => {
    const dataTransfer = new DataTransfer()
    dataTransfer.items.add(file)
    const place = { clientX: 300, clientY: 300, dataTransfer, bubbles: true }
    for (const type of ['dragstart', 'dragover', 'drop', 'dragend'])
      document.body.dispatchEvent(new DragEvent(type, place))
  })`)
  await expect.poll(() => site.evaluate('dropped')).toEqual(['dragged'])
})

test('a popup comes from its opener, and outlives it', async () => {
  const { opener, page } = await openPressed('/opener')
  // Chromium begins such a page ahead of time, and no element ever shows it.
  await page.evaluate(`{
    const prerender = [{ urls: ['/ahead'], target_hint: '_blank', eagerness: 'immediate' }]
    const rules = { type: 'speculationrules', textContent: JSON.stringify({ prerender }) }
    document.head.append(Object.assign(document.createElement('script'), rules))
  }`)
  await sleep(200)
  await page.evaluate(`{
    open('mailto:a@b.c')
    open('http://localhost:${port}/other')
    open('/unasked', '', 'noopener')
  }`)
  const popup = await vi.waitFor(() => {
    const [event, ...others] = events(opener).filter(({ type }) => type === 'popup')
    expect([event?.url, others]).toEqual([`http://localhost:${port}/other`, []])
    return event!.page as number
  })
  await expect
    .poll(() => loads(popup).at(-1))
    .toMatchObject({ phase: 'over', url: `http://localhost:${port}/other` })
  const [request, ...again] = heard.filter(({ url }) => url === '/other')
  expect(again).toEqual([])
  expect(request!.headers).toMatchObject({ 'sec-fetch-site': 'cross-site' })
  expect(request!.headers.cookie).toBeUndefined()
  const other = await app.embedded('webview', '/other')
  expect(await other.evaluate('opener !== null && history.length')).toBe(1)
  await on(opener, 'close')
  await on(popup, 'place', { x: 50, y: 510, width: 600, height: 80 })
  await on(popup, 'show', true)
  await other.click('body')
  await other.evaluate(`{ open('/next'); close() }`)
  await expect.poll(() => events(popup).at(-1)).toEqual({ type: 'gone', crashed: false })
  const next = events(popup).find(({ type }) => type === 'popup')
  expect(next?.url).toBe(`http://localhost:${port}/next`)
  await on(next!.page as number, 'close')
  // Whatever nobody has pressed for never runs, and so opens nothing itself.
  expect(heard.map(({ url }) => url)).not.toContain('/unasked')
})

test('what a popup without an address of its own asks bears the name of the site that has opened it', async () => {
  const { opener, page } = await openPressed('/around')
  const openFrom = async (site: DrivenWindow, host: string, code: string) => {
    app.output = ''
    await site.evaluate(`void setTimeout(() => ${code})`)
    const popup = await vi.waitFor(() => events(opener).find(({ type }) => type === 'popup')!.page as number)
    await on(popup, 'place', { x: 50, y: 100, width: 600, height: 400 })
    await on(popup, 'show', true)
    await on(popup, 'focus')
    await window.waitFor('.backdrop h2', `${host}:${port}`)
    await window.press('Enter')
    await on(popup, 'close')
  }
  await openFrom(page, '127.0.0.1', `open("javascript:alert('Read on')")`)
  const frame = await addFrame(page, '/offer')
  await frame.click('body')
  await openFrom(
    frame,
    'localhost',
    `{ const page = open(''); setTimeout(() => page.alert('Read on'), 300) }`,
  )
  await on(opener, 'close')
})

test.for([
  ['a page', 'console.log(count)'],
  ['a page', 'reportError(count)'],
  ['a worker', 'console.log(count)'],
  ['a page', 'frame.open(), frame.write(count), frame.close()'],
])('%s does %s no faster than Chromium follows', async ([place, code]) => {
  const writing = `(() => {
    const begin = performance.now()
    for (let count = 0; count < 5000; count++) ${code}
    return performance.now() - begin
  })()`
  const answer =
    place === 'a page'
      ? `const frame = document.body.appendChild(document.createElement('iframe')).contentDocument
        setTimeout(() => resolve(${writing}))`
      : `new Worker('data:,' + ${JSON.stringify(`postMessage(${writing})`)}).onmessage = ({ data }) => resolve(data)`
  const begin = performance.now()
  const writingMs = await site.evaluate<number>(`new Promise(resolve => { ${answer} })`)
  await window.evaluate(`document.querySelector('controlledframe').getZoom()`)
  expect(performance.now() - begin).toBeLessThan(writingMs * 1.3)
})

test.for([
  ['whose script never ends', 'for (;;);'],
  ['that asks without end', 'for (;;) alert(1)'],
  [
    'that begins endless scripts when it goes',
    `for (let count = 0; count < 2; count++) addEventListener('pagehide', () => { for (;;); })`,
  ],
])('a page %s leaves the one that has opened it in use when it is closed', async ([, code]) => {
  const { opener, page } = await openPressed('/in-use')
  await page.evaluate(`{
    addEventListener('mousedown', () => (isPressed = true))
    void open('/endless')
  }`)
  const popup = await vi.waitFor(() => events(opener).find(({ type }) => type === 'popup')!.page as number)
  await expect.poll(() => loads(popup).at(-1)).toMatchObject({ phase: 'over' })
  const endless = await app.embedded('webview', '/endless')
  await endless.evaluate(`void setTimeout(() => { ${code} })`)
  // What another site asks has nothing to do with it.
  await site.evaluate('void setTimeout(() => alert(2))')
  await expect.poll(() => state()).toMatchObject({ dialog: true })
  await on(popup, 'close')
  await page.click('body')
  await page.waitUntil('globalThis.isPressed')
  await on(opener, 'close')
  await window.click('.backdrop .is-primary')
  await expect.poll(() => state()).toMatchObject({ dialog: false })
})

test('what is opened for later is asked for once', async () => {
  const { opener, page } = await openPressed('/opener')
  await page.evaluate(`{
    const link = Object.assign(document.createElement('a'), { href: '/for-later' })
    link.dispatchEvent(new MouseEvent('click', { ctrlKey: true }))
  }`)
  const popup = await vi.waitFor(() => events(opener).find(({ type }) => type === 'popup')!.page as number)
  const url = `http://127.0.0.1:${port}/for-later`
  await expect.poll(() => loads(popup).at(-1)).toMatchObject({ phase: 'over', url })
  expect(heard.filter(({ url }) => url === '/for-later')).toHaveLength(1)
  await on(popup, 'load', `http://127.0.0.1:${port}/elsewhere`)
  expect(loads(popup).at(-1)).toMatchObject({ phase: 'over', url: `http://127.0.0.1:${port}/elsewhere` })
  for (const site of [popup, opener]) await on(site, 'close')
})

test('a frame of another site opens a page, and both go on', async () => {
  const { opener, page } = await openPressed('/around')
  const frame = await addFrame(page, '/sign-in')
  await frame.click('body')
  expect(await frame.evaluate(`{ globalThis.opened = open('/account'); opened.closed }`)).toBe(false)
  const popup = await vi.waitFor(() => app.embedded('webview', '/account'))
  await popup.evaluate(`opener.token = 'from there'`)
  expect(await frame.evaluate('token')).toBe('from there')
  await popup.evaluate('close()')
  await on(opener, 'close')
})

test('what is typed before and after a press in another site arrives in either in its order, also while the first one is busy', async () => {
  await load('/typed-into')
  const { opener, page } = await openPressed('/busy')
  await addFrame(page, '/covered')
  // Chromium asks such a page where the pointer is, and holds up every press until it answers.
  await page.evaluate(`{
    const cover = document.createElement('div')
    document.querySelector('iframe').style = 'position: fixed; inset: 0; width: 100%; height: 100%'
    cover.style = 'position: fixed; bottom: 0; width: 9px; height: 9px; will-change: transform'
    document.body.append(cover)
    field.focus()
    void setTimeout(() => { for (const end = Date.now() + 2300; Date.now() < end; ); }, 100)
  }`)
  await sleep(200)
  const field = { x: 80, y: 118 }
  const used = [window.pointer('mouseMoved', { x: 300, y: 550 })]
  await sleep(500)
  // The busy page may have the first key already, and nobody waits for its answer before they type on.
  for (const letter of 'secret') used.push(window.type(letter))
  await sleep(300)
  used.push(window.pointer('mousePressed', field))
  await sleep(700)
  for (const letter of 'abcdefghijkl') {
    used.push(window.type(letter))
    await sleep(100)
  }
  await Promise.all(used)
  await window.pointer('mouseReleased', field)
  await expect.poll(() => site.evaluate('field.value')).toBe('abcdefghijkl')
  await expect.poll(() => page.evaluate('field.value')).toBe('secret')
  await on(opener, 'close')
})

test('a press leads the keyboard from one site to another, where it is after a menu and an agent, too', async () => {
  await load('/pressed-last')
  const { opener, page } = await openPressed('/pressed-first')
  const press = async (x: number, y: number) => {
    for (const type of ['mousePressed', 'mouseReleased'] as const) await window.pointer(type, { x, y })
  }
  // Before a site has been drawn, a press goes through it.
  await page.evaluate('new Promise(resolve => requestAnimationFrame(() => requestAnimationFrame(resolve)))')
  await press(80, 528)
  await expect.poll(() => page.evaluate('document.hasFocus()')).toBe(true)
  await press(190, 118)
  await expect.poll(() => site.evaluate('document.hasFocus()')).toBe(true)
  const closed = call(window, 'popUp', 'One')
  await window.waitFor('.menu')
  await window.press('Escape')
  await closed
  await window.type('abc')
  await expect.poll(() => site.evaluate('field.value')).toBe('abc')
  await press(80, 528)
  await press(190, 118)
  for (const type of ['mousePressed', 'mouseReleased']) {
    const agents = { type, x: 60, y: 60, button: 'left', clickCount: 1 }
    await call(window, 'toolsOf', opener, 'input', ['Input.dispatchMouseEvent', agents])
  }
  await window.type('d')
  await expect.poll(() => site.evaluate('field.value')).toBe('abcd')
  await on(opener, 'close')
})

test('a page has the keyboard no longer than its user leaves it there, whatever has gone with it', async () => {
  await load('/around')
  await site.evaluate(`document.body.append(document.createElement('iframe'))`)
  await site.click('iframe')
  await site.waitUntil(`document.activeElement.localName === 'iframe'`)
  await load('/after')
  const frame = await addFrame(site, '/ended')
  await frame.click('body')
  await frame.waitUntil('document.hasFocus()')
  void frame.crash()
  await site.click('#field')
  await expect.poll(state).toMatchObject({ focused: true })
  await window.evaluate(`document.body.appendChild(document.createElement('input')).focus()`)
  await expect.poll(state).toMatchObject({ focused: false })
  await window.evaluate(`document.querySelector('input').remove()`)
})

test.each([
  ['in a field', { x: 80, y: 528 }, 'abc'],
  ['on words', { x: 80, y: 558 }, ''],
])(
  'a press %s beside the frame that gets the keyboard back has it, also while the page around both is busy',
  async (_place, spot, written) => {
    await load('/left')
    const { opener, page } = await openPressed('/around')
    const frame = await addFrame(page, '/used-last')
    await page.evaluate(`document.querySelector('iframe').style = 'position: fixed; top: 0; right: 0'`)
    await frame.click('body')
    await frame.waitUntil('document.hasFocus()')
    await site.click('body')
    await site.waitUntil('document.hasFocus()')
    await page.evaluate(`{
      typed = ''
      addEventListener('keydown', ({ key }) => (typed += key))
      addEventListener('focus', () => { for (const end = Date.now() + 500; Date.now() < end; ); }, { once: true })
    }`)
    const returned = on(opener, 'focus')
    await frame.waitUntil('document.hasFocus()')
    await Promise.all([window.pointer('mousePressed', spot), window.pointer('mouseReleased', spot), returned])
    // As soon as anybody types.
    await sleep(150)
    await window.type('abc')
    await expect.poll(() => page.evaluate('typed')).toBe('abc')
    await expect.poll(() => page.evaluate('field.value')).toBe(written)
    await on(opener, 'close')
  },
)

test('what a site opens at its last moment goes with it, and the window stays', async () => {
  const sites = () => window.evaluate(`document.querySelectorAll('.shell-site').length`)
  // What the last test has closed takes a moment to go.
  await expect.poll(sites).toBe(1)
  await window.evaluate('void (isSameDocument = true)')
  for (const delayMs of [0, 20, 60]) {
    const { opener, page } = await openPressed('/opening')
    page.evaluate(`void open('/opened')`).catch(() => {})
    await sleep(delayMs)
    await on(opener, 'close')
    for (const { page } of events(opener).filter(({ type }) => type === 'popup'))
      await on(page as number, 'close')
  }
  await expect.poll(sites).toBe(1)
  expect(await window.evaluate('isSameDocument')).toBe(true)
})

test('a site keeps what its user has typed also when it does so only as its page closes', async () => {
  const { opener, page } = await openPressed('/drafting')
  await page.evaluate(`void (onpagehide = () => { localStorage.draft = 'A letter' })`)
  await on(opener, 'close')
  await expect.poll(() => site.evaluate('localStorage.draft')).toBe('A letter')
})

test('it does so, too, when its window closes and another one stays', async () => {
  await call(window, 'openWindow')
  const [, other] = await app.windows(2)
  const drafting = await call<number>(other!, 'openSite', 'persist:one')
  await call(other!, 'site', drafting, 'load', `http://127.0.0.1:${port}/closing`)
  const page = await app.embedded('webview', '/closing')
  await page.evaluate(`void (onpagehide = () => { localStorage.draft = 'Another letter' })`)
  await other!.pressCloseButton()
  await expect.poll(() => site.evaluate('localStorage.draft')).toBe('Another letter')
  await expect.poll(() => app.windows()).toHaveLength(1)
})

test('what a site asks stands over its page, and its login is its own', async () => {
  await load('/asking')
  await on(id, 'focus')
  const answer = site.evaluate(`confirm('Sure?') + prompt('Name?', 'x'.repeat(5_000_000))`)
  await window.waitFor('.shell-site')
  await window.evaluate(`addEventListener('keydown', event => { lastPress = event }, true)`)
  await pressWhenAsked('F5')
  expect(await window.evaluate('lastPress.defaultPrevented')).toBe(true)
  // The site, which has the keyboard again at once, asks anew and never answers that the key was let go.
  void window.press('Enter')
  await window.waitUntil(`document.activeElement.shadowRoot?.activeElement?.matches('input')`)
  await window.press('KeyY')
  await window.press('Enter')
  expect(await answer).toBe('truey')
  // Another site can remove the frame that asks.
  const between = await addFrame(site, '/between')
  await between.evaluate(`new Promise(resolve => {
    globalThis.inner = document.createElement('iframe')
    Object.assign(inner, { src: 'http://127.0.0.1:${port}/within', onload: resolve })
    document.body.append(inner)
  })`)
  const answerWithin = site.evaluate(`frames[0][0].confirm('Still there?')`)
  await untilAsked()
  await between.evaluate('inner.remove()')
  await pressWhenAsked('Enter')
  expect(await answerWithin).toBe(true)
  // Its user may also go elsewhere without an answer.
  void site.evaluate(`alert('Stay!')`).catch(() => {})
  await untilAsked()
  await load('/left')

  answers['/secret'] = ({ headers }, response) => {
    response.writeHead(headers.authorization ? 200 : 401, { 'www-authenticate': 'Basic realm="r"' })
    response.end('<title>Members only</title>')
  }
  await site.evaluate(`{
    globalThis.frame = Object.assign(document.createElement('iframe'), { src: '/secret' })
    document.body.append(frame)
  }`)
  await untilAsked()
  // What a frame asks goes with it, and the site has the keyboard again.
  await site.evaluate('frame.remove()')
  await window.waitUntil(`document.activeElement.matches('controlledframe')`)
  const refused = load('/secret')
  await pressWhenAsked('Escape')
  await refused
  expect(await state()).toMatchObject({ title: 'Members only' })
  heard.length = 0
  const loaded = load('/secret')
  await untilAsked()
  await window.type('me')
  await window.press('Tab')
  await window.type('word')
  await window.press('Enter')
  await loaded
  const logins = heard.filter(({ url }) => url === '/secret').map(({ headers }) => headers.authorization)
  expect(logins).toEqual([undefined, `Basic ${Buffer.from('me:word').toString('base64')}`])
})

test('a form is sent a second time only when its user agrees', async () => {
  await load('/form')
  await on(id, 'focus')
  // Where one pays, a frame from another site often sends it, and the server may pass it on.
  answers['/pay'] = (_request, response) => response.writeHead(307, { location: '/order' }).end()
  const frame = await addFrame(site, '/card')
  await frame.evaluate(`{
    document.body.innerHTML = '<form method="post" action="http://127.0.0.1:${port}/pay" target="_top"></form>'
    // The frame goes by it.
    void setTimeout(() => document.forms[0].submit())
  }`)
  const methods = (path: string) => heard.filter(({ url }) => url === path).map(({ method }) => method)
  await expect.poll(async () => (await state()).title).toBe('/order')
  // Also when they come back to its answer.
  for (const [step, title] of [
    [-1, '/form'],
    [1, '/order'],
  ] as const) {
    await on(id, 'go', step)
    await expect.poll(async () => (await state()).title).toBe(title)
  }
  // Another place in it comes by the form, too.
  await site.evaluate(`location.hash = 'total'`)
  await expect.poll(async () => (await state()).url).toMatch(/#total$/)
  for (const [key, sent] of [
    ['Escape', 1],
    ['Enter', 2],
    ['Enter', 3],
  ] as const) {
    const reloaded = on(id, 'reload')
    // Whoever still types has not seen the question.
    await pressWhenAsked('KeyA')
    await window.press('Enter')
    await sleep(UNSEEN_MS)
    await pressWhenAsked(key)
    await reloaded
    await expect.poll(() => methods('/order')).toHaveLength(sent)
    await expect.poll(async () => (await state()).loading).toBe(false)
  }
  // Many sites do this so that nobody is asked.
  await site.evaluate(`history.replaceState(null, '', '/ordered')`)
  await expect.poll(async () => (await state()).url).toMatch(/ordered$/)
  await on(id, 'reload')
  await expect.poll(() => methods('/ordered')).toEqual(['GET'])

  // A server may lead from the form to its page.
  answers['/settings'] = ({ method }, response) =>
    method === 'POST'
      ? response.writeHead(303, { location: '/settings' }).end()
      : response.end('<title>/settings</title><form method="post"></form>')
  await load('/settings')
  await site.evaluate('document.forms[0].submit()')
  await expect.poll(() => methods('/settings')).toEqual(['GET', 'POST', 'GET'])
  await expect.poll(async () => (await state()).loading).toBe(false)
  await on(id, 'reload')
  await expect.poll(() => methods('/settings')).toEqual(['GET', 'POST', 'GET', 'GET'])

  // A service worker may pass all requests on, as sites have it that show something also without a network.
  answers['/shop/worker.js'] = (_request, response) =>
    response
      .writeHead(200, { 'content-type': 'text/javascript' })
      .end('onfetch = event => event.respondWith(fetch(event.request))')
  await site.evaluate(`navigator.serviceWorker.register('/shop/worker.js').then(({ installing }) =>
    new Promise(done => installing.onstatechange = () => installing.state === 'activated' && done()))`)
  await site.evaluate(`{
    document.forms[0].action = '/shop/order'
    document.forms[0].submit()
  }`)
  await expect.poll(async () => (await state()).title).toBe('/shop/order')
  const reloaded = on(id, 'reload')
  await pressWhenAsked('Escape')
  await reloaded
  expect(methods('/shop/order')).toEqual(['POST'])
})

test('two fingers lead through the history, once and only where the page does not scroll itself', async () => {
  answers['/carousel'] = (_request, response) =>
    response.end(
      `<title>/carousel</title><div style="height: 100vh; overflow: auto"><p style="width: 900px">`,
    )
  const show = async (path: string) => {
    await load(path)
    // Until the page has been drawn, Chromium scrolls what was there before.
    await site.evaluate('new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)))')
  }
  await load('/before')
  await show('/swiped')
  const told = () => allEvents().filter(({ name }) => name === 'browser:navigation-wheel')
  /** In one go, since a quick second move would be a fling. */
  const swipe = async (distance: number) => {
    app.output = ''
    await call(window, 'swipe', id, 'begins')
    await window.wheel('.shell-site', 0, distance)
  }
  /** The page hears of the wheel in its own time, and the core from the page. */
  const lift = async () => {
    await expect.poll(told).toHaveLength(1)
    await call(window, 'swipe', id, 'ends')
  }
  const arrivals = () =>
    loads()
      .filter(({ phase }) => phase === 'shown')
      .map(({ url }) => new URL(url).pathname)
  for (const distance of [-150, 200]) {
    await swipe(distance)
    await lift()
    expect(arrivals()).toEqual([])
  }
  await swipe(-200)
  await lift()
  await expect.poll(arrivals).toEqual(['/before'])

  await show('/carousel')
  await swipe(200)
  await site.waitUntil(`document.querySelector('div').scrollLeft > 0`)
  expect(told()).toEqual([])
})

test('a download gets the next free name, and a shorter one where the disk wants that', async () => {
  const long = `${'報告書'.repeat(40)}.txt`
  for (const [proposal, name] of [
    ['../a.txt', 'a.txt'],
    ['../a.txt', 'a copy.txt'],
    [long, '報告書.txt'],
    [long, '報告書 copy.txt'],
  ]) {
    answers['/file'] = (_request, response) => {
      response.setHeader(
        'content-disposition',
        `attachment; filename*=UTF-8''${encodeURIComponent(proposal!)}`,
      )
      response.end('contents')
    }
    await load('/file')
    await expect.poll(() => app.output).toMatch(new RegExp(`download: completed .*${name}`))
  }
  const folder = join(app.home, 'Downloads')
  expect(readdirSync(folder).filter(name => !name.startsWith('.'))).toHaveLength(4)
})

test('a download arrives on a disk that takes neither links nor modes', async ({ skip }) => {
  const core = processesWith(`HOME=${app.home}`).find(({ command }) => command.includes('core/core.js'))!
  skip(!(await refuseCalls(core.pid, 'link,linkat,fchmod')), 'Only strace can refuse links here.')
  answers['/file'] = (_request, response) => {
    response.setHeader('content-disposition', 'attachment; filename=plain.txt')
    response.end('contents')
  }
  await load('/file')
  await expect.poll(() => app.output).toMatch(/download: (completed|interrupted)/)
  expect(readFileSync(join(app.home, 'Downloads/plain.txt'), 'utf8')).toBe('contents')
})

test('a site calls the programs of its user only when they agree', async () => {
  // Only the proxy knows where an address leads.
  const tunnel = await openLocalTunnel(port)
  await call(window, 'route', 'persist:one', 'everything', tunnel.port)
  const fetched = `fetch('http://localhost/called', { mode: 'no-cors' }).then(() => true, () => false)`
  const connected = `new Promise(resolve => {
    new WebSocket('ws://localhost/called').onerror = () => resolve(false)
  })`
  const hidden = (host: string) => `new Promise(resolve => {
    const picture = { referrerPolicy: 'no-referrer', onerror: () => resolve(false), src: 'http://${host}/called' }
    Object.assign(new Image(), picture)
  })`
  // A file that may be anybody's, in its preview.
  await on(id, 'load', `http://${'a1'.repeat(16)}.localhost/`)
  await on(id, 'focus')
  const refused = site.evaluate(fetched)
  await pressWhenAsked('Escape')
  expect([await refused, await site.evaluate(connected)]).toEqual([false, false])
  await site.evaluate(hidden('localhost'))
  await site.evaluate(`new Promise(resolve => {
    const frame = { src: 'http://0.0.0.0/called', onload: resolve }
    document.body.append(Object.assign(document.createElement('iframe'), frame))
  })`)

  await on(id, 'load', 'http://allowed.test/')
  // Who types in the site goes on there.
  await site.evaluate(`{
    globalThis.typed = ''
    onkeydown = ({ key }) => (typed += key)
  }`)
  await window.type('a')
  await site.waitUntil(`typed === 'a'`)
  await site.evaluate(`void ${fetched}`)
  await sleep(UNSEEN_MS)
  await window.type('b')
  await site.waitUntil(`typed === 'ab'`)
  await untilAsked()
  // The question goes with its page, and comes again.
  await on(id, 'load', 'http://allowed.test/')
  await on(id, 'show', false)
  const allowed = site.evaluate(fetched)
  // Long before its user turns to the site.
  await sleep(2 * UNSEEN_MS)
  await on(id, 'show', true)
  await on(id, 'focus')
  // Meant for the site.
  await pressWhenAsked('Enter')
  await sleep(UNSEEN_MS)
  expect(heard.map(({ url }) => url)).not.toContain('/called')
  await pressWhenAsked('Enter')
  expect([await allowed, await site.evaluate(fetched)]).toEqual([true, true])
  // A program's own page may hide where it is, and have something in a sandbox, whatever else is open.
  answers['/outer'] = (_request, response) =>
    response
      .setHeader('referrer-policy', 'no-referrer')
      .end(
        '<script src="/own-script"></script><iframe sandbox="allow-scripts" src="/inner"></iframe>' +
          '<form method="post" action="/own-form" target="answer"></form><iframe name="answer"></iframe>' +
          '<script>document.forms[0].submit(); new EventSource("/held")</script>' +
          '<form method="post" action="/own-tab" target="_blank"><button>Send</button></form>',
      )
  answers['/inner'] = (_request, response) =>
    response.end(`<script>fetch('/own', { headers: { asked: '1' } })</script>
      <iframe srcdoc="<iframe srcdoc='<script src=/own-depth></script>'></iframe>"></iframe>`)
  answers['/held'] = (_request, response) =>
    response.writeHead(200, { 'content-type': 'text/event-stream' }).flushHeaders()
  answers['/passing.js'] = (_request, response) =>
    void response
      .writeHead(200, { 'content-type': 'text/javascript' })
      .end('onfetch = event => event.respondWith(fetch(event.request))')
  const own = await call<number>(window, 'openSite', 'persist:one')
  await on(own, 'place', { x: 50, y: 510, width: 600, height: 80 })
  await on(own, 'show', true)
  for (const host of ['0.0.0.0', 'localhost']) {
    heard.length = 0
    await on(own, 'load', `http://${host}/outer`)
    await (await app.embedded('webview', '/outer')).click('button')
    const asked = ['/own', '/own-depth', '/own-form', '/own-script', '/own-tab', '/held']
    await expect.poll(() => heard.map(({ url }) => url)).toEqual(expect.arrayContaining(asked))
  }
  // Its user may go where it is asking already.
  await on(own, 'load', 'http://0.0.0.0/outer')
  await on(id, 'load', 'http://hidden.test/')
  void on(id, 'load', 'http://0.0.0.0/held').catch(() => {})
  const isLed = ({ url, headers }: IncomingMessage) =>
    url === '/held' && 'upgrade-insecure-requests' in headers
  await expect.poll(() => heard.some(isLed)).toBe(true)
  // A sign-in that nobody sees leads back.
  answers['/login'] = (_request, response) =>
    void response
      .writeHead(302, { location: 'http://localhost/own-login', 'referrer-policy': 'no-referrer' })
      .end()
  answers['/signing-in'] = (_request, response) =>
    void response.end('<iframe src="http://login.test/login"></iframe>')
  await on(own, 'load', 'http://localhost/signing-in')
  await expect.poll(() => heard.map(({ url }) => url)).toContain('/own-login')
  heard.length = 0
  // What a site hides beside it does not pass for its own, nor at the site's last moment.
  const inSandbox = `<script>
    const order = () => fetch('http://localhost/called', { method: 'POST', mode: 'no-cors', keepalive: true })
    order().then(() => true, () => false).then(done => parent.postMessage(done, '*'))
    addEventListener('pagehide', order)
  </script>`
  await on(id, 'load', 'http://hidden.test/')
  // Chromium does not tell who asks here, and the program's own page asks for the same.
  await site.evaluate(
    `void new SharedWorker('data:text/javascript,fetch("http://localhost/held",{mode:"no-cors"})')`,
  )
  const isDone = site.evaluate(`new Promise(resolve => {
    onmessage = ({ data }) => resolve(data)
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.sandbox = 'allow-scripts'
    frame.srcdoc = ${JSON.stringify(inSandbox)}
  })`)
  await on(id, 'focus')
  await pressWhenAsked('Escape')
  expect(await isDone).toBe(false)
  for (const host of ['localhost', '0.0.0.0']) await site.evaluate(hidden(host))
  // Chromium does not tell who asks in the first frames of its popup either.
  await site.click('body')
  await site.evaluate(`new Promise(resolve => {
    const popup = open('about:blank')
    const frame = { src: 'http://0.0.0.0/called', onload: () => resolve(popup.close()) }
    popup.document.body.append(Object.assign(popup.document.createElement('iframe'), frame))
  })`)
  // Nor does that get a frame through whose page goes there itself, with a login or without.
  answers['/led'] = (_request, response) =>
    response.end('<title>/led</title><script>if (top !== self) fetch("/shown-in-frame")</script>')
  await site.click('body')
  await site.evaluate(`{
    const popup = open('about:blank')
    const frame = { src: 'http://0.0.0.0/led' }
    popup.document.body.append(Object.assign(popup.document.createElement('iframe'), frame))
    location = 'http://me:secret@0.0.0.0/led'
  }`)
  await expect.poll(async () => (await state()).title).toBe('/led')
  await sleep(UNSEEN_MS)
  expect(heard.map(({ url }) => url)).not.toContain('/shown-in-frame')
  await on(id, 'load', 'http://hidden.test/')
  // Its own service worker passes on who is led to a program's page.
  await (
    await app.embedded('webview', '/signing-in')
  ).evaluate(`navigator.serviceWorker.register('/passing.js').then(({ installing }) =>
    new Promise(done => (installing.onstatechange = () => installing.state === 'activated' && done())))`)
  await site.evaluate(`void (location.href = 'http://localhost/plain')`)
  await expect.poll(async () => (await state()).title).toBe('/plain')
  await sleep(UNSEEN_MS)
  const isOwn = ({ headers }: IncomingMessage) => headers['sec-fetch-site'] === 'same-origin'
  const strange = heard.filter(request => /called|held/.test(request.url!) && !isOwn(request))
  expect(strange.map(({ url, headers }) => [url, headers])).toEqual([])
  await on(own, 'close')
  await call(window, 'route', 'persist:one', null)
  tunnel.close()
})

test('a partition has its own route, and nobody else may use the proxy', async () => {
  const tunnel = await openLocalTunnel(port)
  await call(window, 'route', 'persist:one', 'everything', tunnel.port)
  await on(id, 'load', 'http://site.test/there')
  expect(await state()).toMatchObject({ url: 'http://site.test/there', title: '/there' })
  expect(heard.find(({ url }) => url === '/there')!.headers).not.toHaveProperty('proxy-authorization')
  answers['/odd'] = ({ socket }) =>
    socket.end('HTTP/1.1 200 O\x01K\r\nX-Odd: \x01ü\r\nContent-Length: 18\r\n\r\n<title>Odd</title>')
  await on(id, 'load', 'http://site.test/odd')
  expect(await state()).toMatchObject({ title: 'Odd' })
  const bytes = await site.evaluate<string>(`fetch('/odd').then(({ headers }) => headers.get('x-odd'))`)
  expect(Buffer.from(bytes, 'latin1').toString()).toBe('ü')
  // Whoever frees the port of a server ends all that is connected with it.
  const started = processesWith(`HOME=${app.home}`)
  process.kill(started.find(({ command }) => command === 'quilfen-proxy')!.pid, 'SIGKILL')
  await vi.waitFor(async () => {
    await on(id, 'load', 'http://site.test/again')
    expect(await state()).toMatchObject({ title: '/again' })
  }, 10_000)
  await call(window, 'route', 'persist:one', null)
  tunnel.close()
  await on(id, 'load', 'http://site.test/directly')
  expect(loads().at(-1)?.failure).toMatchObject({ description: 'ERR_NAME_NOT_RESOLVED' })

  const commands = chromiumProcesses(app.home).map(({ command }) => command)
  const proxy = Number(/--proxy-server=http:\/\/127.0.0.1:(\d+)/.exec(commands.join())![1])
  for (const login of [undefined, 'persist:one:', 'persist:one:x', 'window:window']) {
    const headers = login && { 'proxy-authorization': `Basic ${Buffer.from(login).toString('base64')}` }
    const asked = get({ port: proxy, path: `http://127.0.0.1:${port}/`, headers: headers || {} })
    const [answer] = (await once(asked, 'response')) as [IncomingMessage]
    expect(answer.resume().statusCode).toBe(407)
  }
})

test('a server that refuses an upload unread answers what comes next', async () => {
  answers['/full'] = (_request, response) => void response.writeHead(413).end()
  await load('/first')
  const next = `fetch('/full', { method: 'POST', body: new Uint8Array(2e7) }).then(() => fetch('/next'))`
  expect(await site.evaluate(`${next}.then(({ ok }) => ok)`)).toBe(true)
})

test('a new partition takes the cookies of another as they are', async () => {
  const common = { value: '1', path: '/', secure: true, httpOnly: false }
  const cookies: Cookie[] = [
    { ...common, name: 'framed', domain: 'a.test', sameSite: 'None', partitionKey: FRAMED },
    { ...common, name: 'own', domain: 'a.test', httpOnly: true },
    { ...common, name: 'wide', domain: '.a.test', secure: false, expires: Math.ceil(Date.now() / 1000) + 99 },
  ]
  const refused = { ...common, name: '__Host-x', domain: '.a.test' }
  await call(window, 'addCookies', 'persist:new', [refused, ...cookies])
  const older = cookies.map(cookie => ({ ...cookie, value: '0' }))
  await call(window, 'addCookies', 'persist:new', older)
  const taken = await call<Cookie[]>(window, 'cookies', 'persist:new')
  expect(taken.sort((one, other) => one.name.localeCompare(other.name))).toMatchObject(cookies)
  expect(taken[1]).not.toHaveProperty('expires')

  const folder = await call<string>(window, 'storageFolder', 'persist:new')
  expect(readdirSync(folder)).toContain('Cookies')
})

test('a site stores all that it may in every browser, and nothing of it stays when that is cleared', async () => {
  answers['/worker.js'] = (_request, response) =>
    void response.writeHead(200, { 'content-type': 'text/javascript' }).end()
  await load('/storing')
  await site.evaluate(`(async () => {
    localStorage.text = 'kept'
    const folder = await navigator.storage.getDirectory()
    await folder.getFileHandle('file', { create: true })
    await caches.open('pages')
    await navigator.serviceWorker.register('/worker.js')
  })()`)
  const stored = () =>
    site.evaluate(`(async () => {
      const files = await Array.fromAsync((await navigator.storage.getDirectory()).keys())
      const workers = await navigator.serviceWorker.getRegistrations()
      return [document.cookie, localStorage.text, files.length, (await caches.keys()).length, workers.length > 0]
    })()`)
  expect(await stored()).toEqual(['strict=1', 'kept', 1, 1, true])
  // Whoever is attached to a service worker keeps it from its end, and at times a page from what it asks for.
  const filter = [{ type: 'service_worker' }]
  const found = await call<{ targetInfos: object[] }>(window, 'toolsOf', id, 'send', 'Target.getTargets', {
    filter,
  })
  expect(found.targetInfos).not.toContainEqual(expect.objectContaining({ attached: true }))
  await call(window, 'clearSites', 'persist:one')
  expect(await stored()).toEqual(['', null, 0, 0, false])
})

/** The question has the keyboard, in a tree of its own. */
const untilAsked = () => window.waitUntil(`document.activeElement.matches('.shell-site > div')`)

async function pressWhenAsked(key: string): Promise<void> {
  await untilAsked()
  await window.press(key)
}
