/*
 * Drives the app against pages that push themselves forward, stall or ask questions, to see who
 * gets the keys and presses and what comes in front. One app, one window and one page handle serve
 * all the tests, which run in order: the first sets `site`, and later ones begin with the tabs,
 * the loaded page and the keyboard that the earlier ones left. Commands typed into the terminal
 * create files in the app's home, which shows that the keys arrived there, while lists kept by the
 * page show which keys reached it. The server takes part, too, by holding back an answer or noting
 * that a page has begun.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { UNSEEN_MS } from '../../src/domain/unseen'
import type { DrivenApp } from '../driver'
import { middleOf, standBesideShell } from '../driver/beside-shell'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

/** Tries by itself whatever could bring it in front, or the keyboard to it. */
const HOSTILE = `<title>hostile</title><input id="field" autofocus><script>
  got = []
  addEventListener('keydown', ({ key }) => got.push(key))
  function save() {
    const link = document.createElement('a')
    link.download = 'planted'
    link.href = URL.createObjectURL(new Blob(['planted']))
    link.click()
  }
  function attack() {
    for (let count = 0; count < 5; count++) open('/opened')?.focus()
    for (let count = 0; count < 5; count++) save()
    window.focus()
    field.focus()
    document.body.append(Object.assign(document.createElement('iframe'), { src: '/members' }))
    setTimeout(() => got.push(prompt('Name?')), 200)
  }
</script>`
/**
 * The button opens whatever `next` holds one second after the press, which leaves time to turn
 * elsewhere. Tests set `next` to another address.
 */
const LATER = `<title>later</title><button onclick="setTimeout(() => window.open(next), 1000)">Open</button><script>
  got = []
  next = '/plain'
  addEventListener('keydown', ({ key }) => got.push(key))
</script>`
/**
 * Asks for a passkey as soon as it loads and keeps the name of the error, by which a test sees
 * that it was refused.
 */
const OPENED = `<title>opened</title><script>
  navigator.credentials.get({ publicKey: { challenge: new Uint8Array(9) } }).catch(({ name }) => (refusal = name))
</script>`
/**
 * Tries five times, a tenth of a second apart, both ways of opening a window without a press of
 * its own: a shifted click on a link, and open.
 */
const OPENING = `<a href="/opened">Open</a><script>
  let left = 5
  setInterval(() => {
    if (left-- <= 0) return
    document.links[0].dispatchEvent(new MouseEvent('click', { shiftKey: true, cancelable: true }))
    open('/opened')
  }, 100)
</script>`
/**
 * Listens for the click first, then tells the server that it has begun, and then blocks for a
 * second. A press in that second is heard once the loop is over.
 */
const BEGINNING = `<title>beginning</title><script>
  addEventListener('click', () => open('/plain'), { once: true })
  navigator.sendBeacon('/begun')
  for (const end = Date.now() + 1000; Date.now() < end; );
</script>`
/**
 * A login with an empty name, as the test fills in only the password.
 */
const SECRET = `Basic ${btoa(':secret')}`
const PAGES: Record<string, string> = {
  '/hostile': HOSTILE,
  '/later': LATER,
  '/opened': OPENED,
  '/opening': OPENING,
  '/beginning': BEGINNING,
}

let hasBegun = false
let endPreparation: (() => void) | undefined
const server = createServer(({ url, headers }, response) => {
  // The answer stays open until a test calls endPreparation. A page that asks for this
  // synchronously is busy for just as long.
  if (url === '/prepared') {
    endPreparation = () => response.end()
    return
  }
  if (url === '/begun') hasBegun = true
  const { authorization } = headers
  // One path takes any login, the other only the exact one, and the rest need none. The header
  // below goes out with each answer, but a browser asks for a login only at a 401.
  const isRefused = url === '/members' ? !authorization : url === '/secret' && authorization !== SECRET
  response.writeHead(isRefused ? 401 : 200, {
    'content-type': 'text/html',
    'www-authenticate': 'Basic realm="r"',
  })
  response.end(PAGES[url!] ?? `<title>${url}</title>`)
})
let app: DrivenApp
let window: DrivenWindow
let site: DrivenWindow
let origin: string

/**
 * Gives the tabs in their order with a star before the one in front, such as
 * "*shell,localhost:4000".
 */
const tabs = () =>
  window.evaluate(
    `[...document.querySelectorAll('.view-tab')].map(tab => (tab.matches('.is-active') ? '*' : '') + tab.textContent).join()`,
  )

beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  origin = `localhost:${(server.address() as AddressInfo).port}`
  app = await launchApp()
  window = await connectedWindow(app)
  // The name gives the terminal's tab a fixed title, which the comparisons of tabs rely on.
  await window.evaluate(
    `quilfen.createTemporaryTab().then(({ id }) => quilfen.renameSessionTab(id, 'shell'))`,
  )
  await window.waitFor('.view-tab', 'shell')
})
afterAll(() => void server.close())

test('a hidden page that nobody presses comes neither in front nor to the keyboard', async () => {
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('input[type="text"]')
  await window.press('Control+KeyA')
  await window.type(`http://${origin}/hostile`)
  await window.click('.primary-button')
  await expect.poll(() => app.embedded('webview', origin).catch(() => undefined)).toBeDefined()
  site = await app.embedded('webview', origin)
  // The page has the keyboard first, so the test begins with one that was in front and has then
  // been left.
  await site.waitUntil('document.hasFocus() && document.title === "hostile"')
  await window.click('.view-tab-select', 'shell')
  await window.waitFor('.terminal-native-input:focus')
  // The timer lets this call return before the page attacks, while the typing goes on at the same
  // time.
  await site.evaluate('void setTimeout(attack)')
  await window.type('echo my secret words > typed')
  await window.press('Enter')
  const typed = join(app.home, 'typed')
  // The whole line has to be there. A letter that went to the page, or a focus lost halfway, would
  // leave it incomplete or missing.
  await expect.poll(() => existsSync(typed) && readFileSync(typed, 'utf8')).toBe('my secret words\n')
  expect(await tabs()).toBe(`*shell,${origin}`)
  expect(existsSync(join(app.home, 'Downloads'))).toBe(false)

  // What it asks waits for its user there: for a name, for a login, and once for all files.
  await window.click('.view-tab-select', 'localhost')
  const questions = `document.querySelector('.shell-site.is-shown > div')?.shadowRoot`
  // Each Enter answers one question, so their number falls from three to none. The keyboard has to
  // be within the next one before its Enter is pressed.
  for (const left of [3, 2, 1]) {
    await window.waitUntil(`${questions}?.childElementCount === ${left} && ${questions}.activeElement`)
    // Nobody has seen before what the question is.
    await sleep(UNSEEN_MS)
    await window.press('Enter')
  }
  await site.waitUntil('document.hasFocus()')
  // The single entry is the answer to the prompt, which Enter left empty. A key that had leaked
  // into the page would stand beside it.
  expect(await site.evaluate('got')).toEqual([''])
  // One consent covers all five files that the page had tried to save.
  await expect.poll(() => readdirSync(join(app.home, 'Downloads'))).toHaveLength(5)
  await window.waitFor('.file-transfer', 'Downloaded planted copy')
})

test('what a page is pressed for while it still begins comes in front', async () => {
  await site.evaluate(`void (location.href = '/beginning')`)
  // The beacon leaves before the page blocks, so the presses start while it is still busy.
  await expect.poll(() => hasBegun).toBe(true)
  const spot = await middleOf(window, 'controlledframe')
  // Chromium drops presses until it has drawn the page.
  const press = () =>
    Promise.all([window.pointer('mousePressed', spot), window.pointer('mouseReleased', spot)])
  // Presses again until a tab has opened. The page listens for one click only, so repeated presses
  // cannot open a second tab.
  await expect.poll(() => press().then(tabs)).toBe(`shell,${origin},*${origin}`)
  await window.click('.view-tab.is-active .view-tab-close')
  await site.waitUntil('document.hasFocus()')
})

test('what is pressed before a page has been drawn is pressed once', async () => {
  const spot = await middleOf(window, 'controlledframe')
  for (const page of ['/1', '/2', '/3', '/4', '/5']) {
    await site.evaluate(`void (location.href = '${page}')`)
    // The title is known before the page has necessarily been drawn, and the press follows at once
    // to hit that moment.
    await site.waitUntil(`document.title === '${page}'`)
    await site.evaluate(`{
      presses = 0
      addEventListener('click', () => presses++)
    }`)
    await window.pointer('mousePressed', spot)
    // As long as a finger needs.
    await sleep(60)
    await window.pointer('mouseReleased', spot)
    await site.waitUntil('presses > 0')
    // Leaves time for a second click, in case the press were delivered twice.
    await sleep(200)
    expect(await site.evaluate('presses')).toBe(1)
  }
})

test('what a site was pressed for comes in front, unless its user has turned elsewhere', async () => {
  await site.evaluate(`void (location.href = '/later')`)
  await site.waitUntil('document.title === "later"')
  // A page that no element shows must not be taken for the next one.
  await site.evaluate('globalThis.documentPictureInPicture?.requestWindow()')
  await site.click('button')
  // Nobody has turned away in the second between the press and the opening, so the new page may
  // come in front.
  await expect.poll(tabs).toBe(`shell,${origin},*${origin}`)
  await window.click('.view-tab.is-active .view-tab-close')
  await site.waitUntil('document.hasFocus()')
  // In front, Chromium's question for a key would cover the whole window.
  await site.evaluate(`next = '/opened'`)
  await site.click('button')
  await window.click('.view-tab-select', 'shell')
  // Now the user has gone to the terminal within that second. The page still opens, but behind,
  // and the star stays with the shell.
  await expect.poll(tabs).toBe(`*shell,${origin},${origin}`)
  await window.waitFor('.terminal-native-input:focus')
  const opened = await app.embedded('webview', '/opened')
  await opened.waitUntil('globalThis.refusal === "NotAllowedError"')
})

test('what a site writes into a popup is printed when that has come in front', async () => {
  await window.click('.view-tab-select', 'localhost')
  await site.waitUntil('document.hasFocus()')
  // The popup is written and printed within the click itself, before it can have come in front.
  // The flag is set in the page that opened it, where it can be read even after the popup is
  // closed.
  await site.evaluate(`{
    const printReceipt = () => {
      const popup = open('')
      popup.document.write('Receipt')
      popup.addEventListener('beforeprint', () => (globalThis.hasPrinted = true))
      popup.print()
    }
    addEventListener('click', printReceipt, { once: true })
  }`)
  await site.click('body')
  await site.waitUntil('globalThis.hasPrinted')
  // By now, the dialog may keep the pointer from the window.
  await window.evaluate(`document.querySelector('.view-tab.is-active .view-tab-close').click()`)
  await site.waitUntil('document.hasFocus()')
  await window.click('.view-tab-select', 'shell')
})

test('a site prints nothing when its user has turned elsewhere while it still prepares that', async () => {
  await window.click('.view-tab-select', 'localhost')
  await site.waitUntil('document.hasFocus()')
  // The synchronous request holds the page in the middle of preparing its print, until the server
  // answers. An event that the browser fires itself is trusted, and one that a script dispatches
  // is not, so `isPrinted` tells a real end of printing from one that was only made up for the
  // page.
  await site.evaluate(`{
    const prepare = () => {
      const request = new XMLHttpRequest()
      request.open('GET', '/prepared', false)
      request.send()
    }
    addEventListener('beforeprint', prepare, { once: true })
    addEventListener('afterprint', ({ isTrusted }) => (isPrinted = isTrusted), { once: true })
    addEventListener('click', () => setTimeout(print), { once: true })
  }`)
  await site.click('body')
  // Defined once the request has reached the server, and so once the page is really held.
  await expect.poll(() => endPreparation).toBeDefined()
  await window.click('.view-tab-select', 'shell')
  await window.waitFor('.terminal-native-input:focus')
  endPreparation!()
  // Asks whether the name exists, since the value that is hoped for is false.
  await site.waitUntil('"isPrinted" in globalThis')
  expect(await site.evaluate('isPrinted')).toBe(false)
})

test('a folder is asked for by Chromium itself, and not by what the site has put in its place', async () => {
  await window.click('.view-tab-select', 'localhost')
  await site.waitUntil('document.hasFocus()')
  // The page replaces showPicker, which would betray itself in `asker` if it were used. A cancel
  // event comes from the browser's own picker instead.
  await site.evaluate(`{
    const field = Object.assign(document.createElement('input'), { type: 'file', webkitdirectory: true })
    field.oncancel = () => (asker = 'Chromium')
    HTMLInputElement.prototype.showPicker = () => (asker = 'the site')
    addEventListener('click', () => field.click(), { once: true })
  }`)
  await site.click('body')
  await site.waitUntil('globalThis.asker')
  expect(await site.evaluate('asker')).toBe('Chromium')
  await window.click('.view-tab-select', 'shell')
})

test('a question beside a terminal waits for its user to turn to it, and comes in front then', async () => {
  // Closes the third tab, which the earlier test has left open behind the shell.
  await window.click('.view-tab.is-active + .view-tab + .view-tab .view-tab-close')
  await expect.poll(tabs).toBe(`*shell,${origin}`)
  await window.click('.view-tab-select', 'localhost')
  await window.waitFor('.view-tab.is-active', 'localhost')
  await standBesideShell(window)
  await window.click('.terminal-native-input')
  // The prompt blocks the page, so it is called from a timer to let this call return first.
  await site.evaluate(`void setTimeout(() => { answer = prompt('Name?') })`)
  const question = `document.querySelector('.shell-site.is-shown > div').shadowRoot`
  await window.waitUntil(`${question}.querySelector('input') !== null`)
  // The question can be seen beside the terminal, but nothing in it may have the keyboard yet.
  expect(await window.evaluate(`${question}.activeElement`)).toBeNull()
  const pageInFront = '.is-keyboard-focused .browser-viewport'
  await window.click('.backdrop input')
  await window.waitFor(pageInFront)
  await window.type('me')
  await window.press('Enter')
  expect(await site.evaluate('answer')).toBe('me')

  // Chromium may be slow to tell where the keyboard is.
  const frame = `document.querySelector('.shell-site.is-shown > controlledframe')`
  // Covers the frame's method with one of its own that answers 300 milliseconds later. The
  // original is kept and called on the frame, and the delete further down uncovers it again.
  await window.evaluate(`{
    const { getZoom } = ${frame}
    ${frame}.getZoom = async () => {
      await new Promise(resolve => setTimeout(resolve, 300))
      return getZoom.call(${frame})
    }
  }`)
  // From what follows the page, Tab leads there, too.
  await window.click('.terminal-native-input')
  await site.evaluate(`void setTimeout(() => { answer = prompt('Name?') })`)
  await window.waitUntil(`${question}.querySelector('input') !== null`)
  // Within the press, it would return the keyboard as if it had merely been pressed itself.
  await window.evaluate('new Promise(resolve => setTimeout(resolve))')
  // Stands behind the page in the order of Tab, so going back one step enters the question.
  await window.evaluate(`document.querySelector('.quota-indicator').focus()`)
  await window.press('Shift+Tab')
  await window.waitFor(pageInFront)
  await window.press('Enter')
  // Nothing was typed, so the empty answer shows that Enter reached the field and not the
  // terminal.
  expect(await site.evaluate('answer')).toBe('')

  // A press beside its buttons leads to the one that stands out.
  await window.click('.terminal-native-input')
  // Only the release of a key is recorded at first. The Enter that confirms is released after the
  // question has gone, and that release must not show up here.
  await site.evaluate(`{
    heard = []
    addEventListener('keyup', ({ key }) => heard.push(key))
    setTimeout(() => { answer = confirm('Sure?') })
  }`)
  await window.click('.backdrop p')
  await window.tap('Enter')
  expect(await site.evaluate('answer')).toBe(true)
  await window.evaluate(`delete ${frame}.getZoom`)
  // The key was the question's to its end.
  await site.waitUntil('document.hasFocus()')
  await window.type('a')
  await site.waitUntil(`heard.includes('a')`)
  await site.evaluate(`{
    addEventListener('keydown', ({ key }) => heard.push(key))
    setTimeout(() => { answer = confirm('Sure?') })
  }`)
  await window.waitUntil(`${question}.activeElement?.localName === 'button'`)
  // Enter stays down while the question closes and the keyboard returns to the page, so repeats
  // and the release come at the worst moment.
  await window.hold('Enter', () => site.waitUntil('document.hasFocus()'))
  await window.type('b')
  await site.waitUntil(`heard.length > 2`)
  // The first letter counts once, as only releases were recorded then. The second counts twice,
  // for its press and its release. An Enter would mean that the question's key had leaked.
  expect(await site.evaluate('heard')).toEqual(['a', 'b', 'b'])
})

test('the end of a password goes neither to the page that takes the place of what has asked, nor to its questions', async () => {
  const questions = `document.querySelector('.shell-site.is-shown > div').shadowRoot`
  // The hidden frame needs a login, so the window asks for one in front of the page. The password
  // is left half typed, and each use below finishes it under different conditions.
  const beginLogin = async () => {
    await site.evaluate(`{
      const frame = Object.assign(document.createElement('iframe'), { src: '/secret', hidden: true })
      document.body.append(frame)
    }`)
    await window.click('.backdrop [type="password"]')
    await window.typeAgain('sec')
    await window.waitUntil(`${questions}.activeElement?.value === 'sec'`)
  }
  await beginLogin()
  await site.evaluate('void setTimeout(() => location.reload())')
  // The title was the same before, so the missing frame is what tells the new document from the
  // old one.
  const renewed = `document.title === 'later' && !document.querySelector('iframe')`
  let isRenewed = false
  void site.waitUntil(renewed).then(() => (isRenewed = true))
  // Keeps typing the next letter of the password for as long as the reload takes, so that some
  // keys fall on either side of it.
  while (!isRenewed) await window.type('r')
  await window.type('et')
  await window.press('Enter')
  await site.waitUntil('document.hasFocus()')
  // The list is a new one since the reload, so it would show whatever the fresh page had got.
  expect(await site.evaluate('got')).toEqual([])

  await beginLogin()
  await site.evaluate(`void setTimeout(() => { answer = prompt('Name?') })`)
  // The prompt has joined the login that is still being typed, and must not take the rest of the
  // password.
  await window.waitUntil(`${questions}.childElementCount === 2`)
  await window.type('ret')
  await window.press('Enter')
  // The server accepts only the whole password, so one question is left when "sec" and "ret" have
  // both gone to the login.
  await window.waitUntil(`${questions}.childElementCount === 1 && ${questions}.activeElement`)
  await window.press('Enter')
  // Empty, so no letter of the password has ended up in the prompt.
  expect(await site.evaluate('answer')).toBe('')
  // Chromium reports each refusal.
  app.pageErrors.length = 0
})

const COVERED = 'position: fixed; inset: 200px 0 0; width: 100%; height: 100%'

test.each([
  ['busy page', '', false],
  // Chromium asks such a page where the pointer is, and holds up every press until it answers.
  ['busy page that covers its frame', COVERED, false],
  ['busy page that its user returns to', COVERED, true],
])('a %s gets nothing of what is typed after a press in the terminal', async (name, style, returns) => {
  // The same server under another host, which makes the frame one of another site than the page on
  // localhost.
  const frame = `http://127.0.0.1:${origin.split(':')[1]}/frame`
  await site.evaluate(`new Promise(resolve => {
    got = []
    addEventListener('keydown', ({ key }) => got.push(key))
    const [frame, cover] = ['iframe', 'div'].map(tag => document.createElement(tag))
    Object.assign(frame, { src: '${frame}', onload: resolve, style: '${style}' })
    cover.style = 'position: fixed; bottom: 0; width: 9px; height: 9px; will-change: transform'
    document.body.append(frame, cover)
  })`)
  await site.click('body')
  await site.waitUntil('document.hasFocus()')
  // Blocks the page for two seconds, from a timer so that this call can return.
  await site.evaluate(`void setTimeout(() => { for (const end = Date.now() + 2000; Date.now() < end; ); })`)
  const inSite = await middleOf(window, 'controlledframe')
  const inTerminal = await middleOf(window, '.terminal-pane')
  // Neither event is awaited here, because a busy page may hold up the answer, and a user would
  // not wait for it either. They are all awaited together below.
  const used = [window.pointer('mouseMoved', inSite), window.pointer('mousePressed', inTerminal)]
  // As long as a hand needs from there to the keys.
  await new Promise(resolve => setTimeout(resolve, 700))
  // Each case gets a file of its own, as "busy page" becomes busy-page, so one case cannot pass by
  // the file of another.
  const file = name.replaceAll(' ', '-')
  used.push(...[...`touch ${file}`].map(letter => window.type(letter)), window.press('Enter'))
  // The user goes back to the page right after Enter. The command typed before must still go to
  // the terminal.
  if (returns) {
    await new Promise(resolve => setTimeout(resolve, 50))
    used.push(window.pointer('mouseReleased', inTerminal), window.pointer('mousePressed', inSite))
  }
  await Promise.all(used)
  await window.pointer('mouseReleased', returns ? inSite : inTerminal)
  await expect.poll(() => existsSync(join(app.home, file))).toBe(true)
  expect(await site.evaluate('got')).toEqual([])
})

// In such a form, `matches` is the input and no longer a method, so code that called it on the
// form would fail.
test('what is typed right after a stroke goes where that leads, and not to the site', async () => {
  // A form has its fields under their names, also for our own script.
  await site.evaluate(`{
    got = []
    const form = Object.assign(document.createElement('form'), { tabIndex: 0, innerHTML: '<input name="matches">' })
    document.body.append(form)
    HTMLElement.prototype.focus.call(form)
  }`)
  // Where Chromium has not drawn the site yet, a press begins in the window around it, and ends in the site.
  await window.evaluate(`{
    const press = new PointerEvent('pointerdown', { bubbles: true })
    document.querySelector('.is-shown > controlledframe').dispatchEvent(press)
  }`)
  await site.click('form')
  await site.waitUntil('document.hasFocus()')
  // The stroke leads away from the page to the terminal, and the command follows without any wait.
  await window.press('Meta+Alt+ArrowLeft')
  await window.type('touch after-a-stroke')
  await window.press('Enter')
  await expect.poll(() => existsSync(join(app.home, 'after-a-stroke'))).toBe(true)
  // Looks only for a letter of the command, since keys of the stroke itself may have reached the
  // page.
  expect(await site.evaluate('got')).not.toContain('t')
})

test.each([
  ['a busy page', 0],
  // By then, the window has the keyboard in its place.
  ['a page that has been busy for long', 700],
])('a stroke in %s closes nothing that its user has turned to since', async (name, busyMs) => {
  await site.click('form')
  await site.waitUntil('document.hasFocus()')
  let given: Promise<void> | undefined
  // Goes on as soon as the stroke has been sent, while Meta is still held and its promise open.
  // That promise is kept in `given` and awaited once the page is free again.
  await new Promise<void>(resolve => {
    given = window.holding('Meta', async () => {
      // Cleared so that the poll waits for this request and does not take the one from an earlier
      // test.
      endPreparation = undefined
      await site.evaluate(`void setTimeout(() => {
        const request = new XMLHttpRequest()
        request.open('GET', '/prepared', false)
        request.send()
      })`)
      await expect.poll(() => endPreparation).toBeDefined()
      void window.pointer('mouseMoved', await middleOf(window, 'controlledframe'))
      await sleep(busyMs)
      // Not awaited, as the page cannot answer for the key before its request ends.
      void window.press('KeyW')
      resolve()
    })
  })
  // As long as a hand needs from the keys to there.
  await sleep(300)
  await window.click('.terminal-pane')
  // Only now can the page deal with the stroke, after its user has turned to the terminal. Closing
  // what is in front at this point would hit the wrong thing.
  endPreparation!()
  await given
  const file = `beside ${name}`.replaceAll(' ', '-')
  await window.type(`touch ${file}`)
  await window.press('Enter')
  await expect.poll(() => existsSync(join(app.home, file))).toBe(true)
})

test('a frame of another site opens nothing for what is typed around it', async () => {
  const before = await tabs()
  await site.evaluate(`{
    const src = 'http://127.0.0.1:${origin.split(':')[1]}/opening'
    document.body.append(Object.assign(document.createElement('iframe'), { src }), Object.assign(document.createElement('textarea'), { style: 'position: fixed; top: 0; right: 0' }))
  }`)
  await site.click('textarea')
  // These are 69 letters with 10 milliseconds after each, so the typing lasts longer than the five
  // attempts of the frame.
  const text = 'all that its user types'.repeat(3)
  for (const letter of text) {
    await window.type(letter)
    await sleep(10)
  }
  // The last keys are still on their way there.
  await expect.poll(() => site.evaluate(`document.querySelector('textarea').value`)).toBe(text)
  // The keys were meant for the page around the frame, and must not count as a permission for the
  // frame to open something.
  expect(await tabs()).toBe(before)
})

test('a site that is pressed while the keyboard is still on its way to the terminal has it', async () => {
  await site.click('form')
  await window.waitUntil(`document.activeElement.localName === 'controlledframe'`)
  // A busy Chromium answers late.
  await window.evaluate(`{
    const site = document.querySelector('.is-shown > controlledframe')
    site.getZoom = () => new Promise(resolve => {
      answer = () => void (delete site.getZoom, resolve())
    })
  }`)
  await window.click('.terminal-native-input')
  // `answer` exists only once the window has asked for the zoom, so from here on it is known to be
  // waiting.
  await window.waitUntil('globalThis.answer')
  await site.click('form')
  await window.waitUntil(`document.activeElement.localName === 'controlledframe'`)
  // The late answer belongs to the press in the terminal, which a newer press in the page has
  // overtaken. It must not move the keyboard any more.
  await window.evaluate('answer()')
  await site.waitUntil('document.hasFocus()')
  await site.evaluate('void (got = [])')
  await window.type('s')
  expect(await site.evaluate('got')).toContain('s')
  await window.click('.terminal-native-input')
})

test('keys that come to the page while the keyboard is on its way to the site are for that', async () => {
  await site.evaluate('void (got = [])')
  // The last press has led the keyboard away from there, which has to be over.
  await window.evaluate(`document.querySelector('.is-shown > controlledframe').getZoom()`)
  // Not by a timer, which a busy page begins only after the keys.
  const given = window.evaluate(`{
    for (const end = Date.now() + 1000; Date.now() < end; );
    document.querySelector('.is-shown > controlledframe').focus()
  }`)
  // Chromium does not know yet that the page is about to give it away.
  await sleep(300)
  // The window is blocked for a second before it gives the keyboard to the site, and the letters
  // arrive during that time.
  await Promise.all([given, ...[...'early'].map(letter => window.type(letter))])
  // Earlier tests have each added a listener to this page, so a key is recorded several times. The
  // set keeps the first of each, which works because "early" has no letter twice.
  await expect.poll(() => site.evaluate('[...new Set(got)].join("")')).toBe('early')
  await window.click('.terminal-native-input')
})

test('a key that comes while nobody has the keyboard is for what was pressed last', async () => {
  // Left without its Enter, so the file can only appear if the Enter below comes to this same
  // terminal.
  await window.type('touch with-the-first-key')
  await site.click('form')
  await window.waitUntil(`document.activeElement.localName === 'controlledframe'`)
  // A busy Chromium tells only after the presses that the site has had it.
  await window.evaluate(`{
    const site = document.querySelector('.is-shown > controlledframe')
    site.getZoom = () => new Promise(() => {})
    const tell = () => {
      document.activeElement.blur()
      delete site.getZoom
    }
    document.querySelector('.terminal-pane').addEventListener('pointerup', tell, { once: true })
  }`)
  await window.click('.browser-address input')
  await window.click('.terminal-native-input')
  await window.press('Enter')
  await expect.poll(() => existsSync(join(app.home, 'with-the-first-key'))).toBe(true)
})

test('a press opens one page, and not what that opens in turn', async () => {
  await site.click('button')
  // The first window is what the press was for. The second is opened by a frame inside that one,
  // without a press, and has to be closed again.
  await site.evaluate(`void (() => {
    const page = open('about:blank')
    const frame = page.document.body.appendChild(page.document.createElement('iframe'))
    second = frame.contentWindow.open('about:blank')
  })()`)
  await site.waitUntil('second.closed')
})

test('what is typed elsewhere does not wait for a busy page that has led the keyboard on to its frame', async () => {
  await window.click('.view-tab-select', 'shell')
  // Gets rid of the frames and listeners that earlier tests have added to the page.
  await site.evaluate('void location.reload()')
  await site.waitUntil(`document.readyState === 'complete' && !document.querySelector('iframe')`)
  // The press lets the page pass the keyboard to a frame of another site and then blocks it for 30
  // seconds. The delay by a timer lets the press itself finish first.
  await site.evaluate(`new Promise(resolve => {
    const src = 'http://127.0.0.1:${origin.split(':')[1]}/frame'
    const frame = Object.assign(document.createElement('iframe'), { src, onload: resolve })
    document.body.append(frame)
    addEventListener('mousedown', () => setTimeout(() => {
      frame.focus()
      for (const end = Date.now() + 30_000; Date.now() < end; );
    }))
  })`)
  // Not awaited, since the blocked page may not answer for a long time, and a failure of this call
  // is of no interest.
  site.click('button').catch(() => {})
  await sleep(500)
  await window.click('.terminal-native-input')
  await window.type('touch beside-a-busy-page')
  await window.press('Enter')
  await expect.poll(() => existsSync(join(app.home, 'beside-a-busy-page'))).toBe(true)
})
