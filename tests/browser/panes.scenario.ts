/*
 * Drives the launched application through its window and checks its browser panes against a small
 * local HTTP server: where the keyboard goes, what the toolbar, tabs and address field show, and
 * how failed loads recover. The tests share one application, one window and one embedded page,
 * `site`, which the first test finds. They must therefore run in their order, and each leaves the
 * tabs and the page as the next one expects them. The server notes the requested paths in `visits`
 * and holds back its answer to `/slow` until a test calls `answerSlow`, so that the state in
 * between can be looked at.
 */
import { existsSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { UNSEEN_MS } from '../../src/domain/unseen'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'

/** These tell the page around them what has been written. */
const WRITTEN_IN: Record<string, string> = {
  '/field': `<input style="position: fixed; inset: 0">`,
  '/editor': '<body contenteditable>',
  '/agreeing': `<body onkeydown="parent.postMessage('', '*')">`,
  '/handing-on': `<input onchange="parent.postMessage('go on', '*')">`,
  '/steps': `<input style="position: fixed; inset: 0" onblur="setTimeout(goOn)"><select id="code"><option></option><option>b</option></select><script>
    const goOn = () => {
      code.focus()
      parent.postMessage(code.value, '*')
    }
  </script>`,
}
/**
 * Input events bubble up to the window, so one handler serves each of these pages. An input or
 * select has a `value`, where even an empty string is passed on; an editable body has none, so its
 * `innerText` is sent instead.
 */
const TELL = `<script>
  oninput = ({ target }) => parent.postMessage(target.value ?? target.innerText, '*')
</script>`

/**
 * Paths in the order of their requests, kept across tests. A test that waits for a path requested
 * before must first empty the list with `length = 0`, or its wait would succeed at once.
 */
const visits: string[] = []
/**
 * Each request for `/slow` puts its own answer here. After two such requests a call finishes the
 * second alone, and before the first request a call does nothing.
 */
let answerSlow = () => {}
const server = createServer(({ url = '' }, response) => {
  visits.push(url)
  // This header turns the answer into a download, so there is no page to show for it.
  if (url === '/file') response.setHeader('content-disposition', 'attachment; filename=report.txt')
  response.setHeader('content-type', 'text/html')
  // A request for the icon could still be on its way when the server stops.
  const head = `<title>${url}</title><link rel="icon" href="data:,">`
  // The plain page has the word "words" once, which the search in the first test counts, and a `p`
  // that tests press to give the page the keyboard. It has nothing that Tab could stop at.
  const body = WRITTEN_IN[url] ? WRITTEN_IN[url] + TELL : `<p>Some words on ${url}</p>`
  const answer = () => void response.end(head + body)
  if (url === '/slow') answerSlow = answer
  else answer()
})
/**
 * Port 0 lets the system choose a free one. Later tests pass the known port instead, so that the
 * server comes back at the address which the application has already tried.
 */
const listen = (port: number) =>
  new Promise<void>(resolve => server.listen(port, '127.0.0.1', () => resolve()))
let app: DrivenApp
let window: DrivenWindow
let site: DrivenWindow
let port: number

/**
 * Several address bars can be in the document at once, so the displayed one is looked for. If none
 * is displayed, `find` gives undefined and the evaluation throws.
 */
const field = () =>
  window.evaluate(`[...document.querySelectorAll('.browser-address')]
    .find(address => address.checkVisibility())
    .querySelector('input').value`)
/**
 * Gives the labels in document order, such as `shell, localhost:` with the port. Two pages of one
 * host look the same here, so tests tell them apart by the address display.
 */
const tabs = () =>
  window.evaluate(`[...document.querySelectorAll('.view-tab')].map(tab => tab.textContent).join(', ')`)

/**
 * Takes the keyboard from the page and comes back to it. The wait for the terminal's focus makes
 * sure that the page has really lost the keyboard before the return. Nothing waits for the page to
 * have it again; callers do that where they need it.
 */
const visitTerminal = async () => {
  await window.click('.view-tab-select', 'shell')
  await window.waitFor('.terminal-native-input:focus')
  await window.click('.view-tab-select', 'localhost')
}

// The server listens first, because the port is known only then. The terminal tab gets the fixed
// name "shell", by which clicks and `tabs` find it.
beforeAll(async () => {
  await listen(0)
  port = (server.address() as AddressInfo).port
  app = await launchApp()
  window = await connectedWindow(app)
  await window.evaluate(
    `quilfen.createTemporaryTab().then(({ id }) => quilfen.renameSessionTab(id, 'shell'))`,
  )
  await window.waitFor('.view-tab', 'shell')
})
afterAll(() => void server.close())

// The first address is `/slow`, so the address field can be checked while the page is still on its
// way. `site` is set here for the later tests.
test('the first page opens as soon as the browser is set up, and takes keys and menus', async () => {
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('input[type="text"]')
  await window.press('Control+KeyA')
  await window.type(`http://localhost:${port}/slow`)
  await window.click('.primary-button')
  // The request must have arrived before `answerSlow` is called. Otherwise the call would reach
  // the empty function, and the page would wait without end.
  await expect.poll(() => visits).toContain('/slow')
  expect(await field()).toBe(`http://localhost:${port}/slow`)
  answerSlow()
  const address = `localhost:${port}`
  // While there is no such page yet, the rejection becomes undefined and the polling goes on.
  await expect.poll(() => app.embedded('webview', address).catch(() => undefined)).toBeDefined()
  site = await app.embedded('webview', address)
  await site.waitUntil('document.hasFocus() && document.title === "/slow"')
  // `keys` is assigned without a declaration, which makes it a global that later evaluations can
  // read. It lasts as long as this document; a navigation takes the list and its listener away.
  await site.evaluate(`{ keys = []; addEventListener('keydown', ({ key }) => keys.push(key)) }`)

  await window.press('Control+KeyF')
  await window.waitFor('.browser-find input:focus')
  await window.type('words')
  await window.waitFor('.browser-find-count', '1/1')
  await window.click('[aria-label="More browser actions"]')
  // The value of the block is that of its last expression. The point lies 8 pixels inside the
  // lower left corner of the menu, and `elementFromPoint` gives what is on top there, so anything
  // drawn over the menu would make this false.
  const isMenuAbove = `{
    const { left, bottom } = document.querySelector('.toolbar-menu').getBoundingClientRect()
    document.elementFromPoint(left + 8, bottom - 8).closest('.toolbar-menu') !== null
  }`
  expect(await window.evaluate(isMenuAbove)).toBe(true)
  await window.press('Escape')
  await window.waitForGone('.toolbar-menu')
  await window.click('.browser-find input')
  // The first Escape closed the menu, and this one leaves the search and gives the keyboard back
  // to the page. Neither may arrive in the page, which `keys` shows.
  await window.press('Escape')
  await site.waitUntil('document.hasFocus()')
  expect(await site.evaluate('keys.includes("Escape")')).toBe(false)
  expect(await window.unnamedControls()).toEqual([])
})

test('in a narrow pane the toolbar keeps to its place, and its menu has the buttons without room', async () => {
  for (const width of [96, 190]) {
    await window.evaluate(`document.querySelector('.canvas').style.width = '${width}px'`)
    // A control passes if the topmost element at its centre is the control itself or lies inside
    // it. One that is covered fails, and so does one outside the viewport, where
    // `elementFromPoint` gives null. Waiting instead of checking once allows the layout to follow
    // the new width.
    await window.waitUntil(`{
      const bar = document.querySelector('.browser-toolbar')
      const canBePressed = control => {
        const { left, top, width, height } = control.getBoundingClientRect()
        return control.contains(document.elementFromPoint(left + width / 2, top + height / 2))
      }
      bar.offsetWidth <= ${width} && [...bar.querySelectorAll('input, button')]
        .filter(control => control.checkVisibility({ visibilityProperty: true }))
        .every(canBePressed)
    }`)
  }
  // The canvas is still 190 pixels wide here, and the profile is reached through the menu. Once
  // the width is set back, the toolbar has room for `.browser-profile` again.
  await window.click('[aria-label="More browser actions"]')
  await window.click('.row', 'Browser profile Default')
  await window.click('.row', 'Default')
  await window.evaluate(`document.querySelector('.canvas').style.width = ''`)
  await window.waitFor('.browser-profile')
})

test('Tab leads from the toolbar into the page, and on to what follows the pane', async () => {
  const lastButton = '.browser-toolbar [aria-label="Close pane"]'
  // It gets the keyboard back from the menu, which would otherwise come in between.
  await site.waitUntil('document.hasFocus()')
  await window.evaluate(`document.querySelector('.is-shown > controlledframe').getZoom()`)
  await window.evaluate(`document.querySelector('${lastButton}').focus()`)
  // The order is last toolbar button, page, quota indicator. Since the page has nothing to stop
  // at, one Tab enters it and the next leaves it, and Shift+Tab goes the same way back.
  await window.press('Tab')
  await site.waitUntil('document.hasFocus()')
  await window.press('Tab')
  await window.waitFor('.quota-indicator:focus')
  await window.press('Shift+Tab')
  await site.waitUntil('document.hasFocus()')
  await window.press('Shift+Tab')
  await window.waitFor(`${lastButton}:focus`)
  // Chromium takes the focus from the window's page by a press in a site.
  await site.click('p')
  await site.waitUntil('document.hasFocus()')
  await window.press('Shift+Tab')
  await window.waitFor(`${lastButton}:focus`)

  // Not awaited here, because `confirm` blocks the page until a button is pressed. Awaiting it at
  // once would hang the test.
  const answer = site.evaluate(`confirm('Sure?')`)
  await window.waitFor('button', 'Cancel')
  await window.evaluate(`document.querySelector('.quota-indicator').focus()`)
  // While the dialog is open, its buttons take the place of the page. Coming backwards from the
  // quota indicator lands on the primary button, although the other one is nearer. From there Tab
  // passes the other button and leaves, and Shift+Tab leads to the toolbar.
  for (const [stroke, next] of [
    ['Shift+Tab', '.is-primary'],
    ['Tab', 'button:not(.is-primary)'],
    ['Tab', '.quota-indicator'],
    ['Shift+Tab', '.is-primary'],
    ['Shift+Tab', lastButton],
  ] as const) {
    await window.press(stroke)
    await window.waitFor(`${next}:focus`)
  }
  await window.click('button', 'Cancel')
  expect(await answer).toBe(false)
})

test('a page goes on while its view is moved, and the pages that it opens have tabs of their own', async () => {
  // A mark on the document's globals. A reload would lose it, so later waits for `isKept` also
  // prove that the page is still the same one.
  await site.evaluate('isKept = true')
  await visitTerminal()
  await site.click('p')
  await site.evaluate(`open('/popup', '', 'noopener')`)
  await expect.poll(tabs).toBe(`shell, localhost:${port}, localhost:${port}`)
  await window.waitFor('.browser-address-display', '/popup')
  // The opened page came to the front, so the active tab is that of `/popup`, and closing it
  // brings `site` back.
  await window.click('.view-tab.is-active .view-tab-close')
  await expect.poll(tabs).toBe(`shell, localhost:${port}`)
  // It has the keyboard again, as if it had never been away.
  await site.waitUntil('isKept && document.hasFocus()')

  // With a display, Chromium often gives the keyboard back to the site that had it when another element was pressed.
  await window.evaluate(`{
    const takeBack = () => document.querySelector('controlledframe').focus()
    document.querySelector('.browser-address input').addEventListener('focus', takeBack, { once: true })
  }`)
  // The listener above hands the first focus to the frame, once. The wait succeeds only if the
  // field gets the keyboard back after that.
  await window.click('.browser-address input')
  await window.waitFor('.browser-address input:focus')

  // The site must not get the end of a drag that has begun elsewhere.
  await window.drag('.view-tab.is-active', '.browser-viewport')
  await window.waitForGone('.pointer-drag-ghost')
})

test('what is typed right after a stroke arrives in its order in the hidden page that it leads to, also while that is busy', async () => {
  await site.click('p')
  await site.evaluate(`open('http://127.0.0.1:${port}/opened', '', 'noopener')`)
  await expect.poll(() => app.embedded('webview', '/opened').catch(() => undefined)).toBeDefined()
  const opened = await app.embedded('webview', '/opened')
  await opened.waitUntil('document.hasFocus()')
  // Adds up the keys as one string, so a lost, doubled or swapped letter shows. `typed` gets its
  // start value in `typeOnThere`, before anything is pressed.
  await site.evaluate(`addEventListener('keydown', ({ key }) => (typed += key))`)
  // Keeps the page busy for `busyMs` from a timer, so that the evaluation itself can return before
  // the loop starts. Twelve letters 40 ms apart take about 480 ms, so with 700 they are sent while
  // the page cannot react yet. With 0 the loop ends at once.
  const typeOnThere = async (busyMs: number) => {
    await site.evaluate(`{
      typed = ''
      void setTimeout(() => { for (const end = Date.now() + ${busyMs}; Date.now() < end; ); })
    }`)
    // Leads to the second tab, which is that of `site`, from whichever tab is in front: the opened
    // page in the first round, the terminal in the second.
    await window.press('Meta+Digit2')
    const text = 'abcdefghijkl'
    // The letters are not awaited one by one, since a slow answer would then delay the next letter
    // and hide a wrong order. `Promise.all` still reports a failure of any of them.
    const typing: Promise<void>[] = []
    for (const letter of text) {
      typing.push(window.type(letter))
      await sleep(40)
    }
    await Promise.all(typing)
    await expect.poll(() => site.evaluate('typed')).toBe(text)
  }
  await typeOnThere(700)
  // Closes the tab next to the active one, that of the opened page, without bringing it to the
  // front.
  await window.click('.view-tab.is-active + .view-tab .view-tab-close')
  await expect.poll(tabs).toBe(`shell, localhost:${port}`)

  await window.click('.view-tab-select', 'shell')
  await window.waitFor('.terminal-native-input:focus')
  await typeOnThere(0)
})

test('what a site opens only to give a file, or closes at once, has no tab', async () => {
  // Emptied so that the count of `/file` below covers this test alone.
  visits.length = 0
  for (const script of [`open('/file')`, `open('/popup').close()`]) {
    await site.click('p')
    // `void` drops the window that `open` returns, so the evaluation has no value to hand over.
    await site.evaluate(`void ${script}`)
  }
  await expect.poll(() => existsSync(join(app.home, 'Downloads/report.txt'))).toBe(true)
  await expect.poll(tabs).toBe(`shell, localhost:${port}`)
  await site.waitUntil('isKept && document.hasFocus()')
  // One request means that the file was not fetched a second time for its download.
  expect(visits.filter(url => url === '/file')).toEqual(['/file'])
})

test('the address field names where the user goes, and keeps what they write', async () => {
  await window.click('.browser-address input')
  await window.press('Control+KeyA')
  await window.type(`localhost:${port}/slow`)
  await window.press('Enter')
  await expect.poll(() => visits).toContain('/slow')
  // The scheme was not typed. The field shows the full address while the answer is still held
  // back.
  expect(await field()).toBe(`http://localhost:${port}/slow`)
  answerSlow()
  await site.waitUntil('document.title === "/slow"')
  await window.click('.browser-site-button')
  await window.waitFor('.site-info')
  // Going to another page must close the site's information, which would otherwise describe the
  // page before.
  await site.evaluate(`void (location = '/')`)
  await window.waitForGone('.site-info')

  // A site that leads elsewhere instead, and never arrives there, would stand under that name.
  await site.click('p')
  // When the user's navigation starts, the page begins one of its own to the same address. The
  // server thus sees `/slow` twice, first for the user and then for the page.
  await site.evaluate(`{
    const lead = () => setTimeout(() => (location = '/slow'))
    addEventListener('beforeunload', lead, { once: true })
  }`)
  visits.length = 0
  await window.click('.browser-address input')
  await window.press('Control+KeyA')
  await window.type(`localhost:${port}/slow`)
  await window.press('Enter')
  await expect.poll(() => visits).toEqual(['/slow', '/slow'])
  // The navigation under way is now the page's own, so the field goes back to naming the document
  // that is still shown.
  await expect.poll(field).toBe(`http://localhost:${port}/`)
  answerSlow()
  await site.waitUntil('document.title === "/slow"')

  await window.click('.browser-address input')
  await window.press('Control+KeyA')
  await window.type('ha')
  await window.press('Meta+Comma')
  await window.waitFor('.settings-content')
  await window.press('Escape')
  // It stands in the field while nobody writes there.
  await window.waitForGone('.browser-address-display')
  // As when Chromium gives the keyboard to the site in between.
  await window.evaluate(`{
    const field = document.activeElement
    field.blur()
    field.focus()
  }`)
  // The text must become "half". Had the way through the settings or the new focus selected or
  // dropped "ha", only "lf" would be left.
  await window.type('lf')
  // The page has been replaced since the first test, so the mark and the list are set anew.
  // `pushState` changes the address without a load and adds a step back, which enables the Back
  // button.
  await site.evaluate(`{ isKept = true; keys = []; history.pushState(0, '', '/?moved') }`)
  await window.waitUntil(`!document.querySelector('[aria-label="Back"]').disabled`)
  // One more round trip to the page after its address has changed; the half-written text must
  // still stand.
  await site.evaluate('0')
  expect(await field()).toBe('half')
  await window.press('Escape')
  await window.press('Escape')
  // The end of the page's load can lead to a way back before its new address is told.
  await expect.poll(field).toBe(`http://localhost:${port}/?moved`)
  await site.evaluate(`addEventListener('keydown', ({ key }) => keys.push(key))`)

  // Until the page is there, its opener can write into it.
  visits.length = 0
  await site.click('p')
  // The opened window still holds its empty first document, into which its opener may write. The
  // field must therefore say `about:blank` and not lend the name of `/slow` to that text. `popup`
  // is a global so that it can be closed later.
  await site.evaluate(`{ popup = open('/slow'); popup.document.body.append('Your password, please') }`)
  await expect.poll(() => visits).toContain('/slow')
  // Asks only that a third tab has some label, whatever it says before the page arrives.
  await expect.poll(tabs).toMatch(/shell, localhost:\d+, ./)
  await expect.poll(field).toBe('about:blank')
  answerSlow()
  await expect.poll(field).toBe(`http://localhost:${port}/slow`)
  await site.evaluate('popup.close()')
  await site.waitUntil('document.hasFocus()')
})

test('dialogs and a lost service take the keyboard from a page, which has it again afterwards', async () => {
  await window.click('.view-tab-select', 'localhost')
  await site.waitUntil('isKept && document.hasFocus()')
  await site.evaluate('keys = []')
  // Pressed in the page itself, so the application must act on a stroke that arrives there.
  await site.press('Meta+Comma')
  await window.waitFor('.settings-content')
  // With the settings open, this stroke must not open a search in the page behind them, which the
  // last wait of this part checks.
  await window.press('Control+KeyF')
  await window.press('Escape')
  await site.waitUntil('document.hasFocus()')
  await window.waitForGone('.browser-find')

  // The home directory belongs to this launch, so the service of another running application is
  // not picked.
  const service = processesWith(`HOME=${app.home}`).find(({ command }) =>
    command.includes('quilfen-service.js'),
  )
  process.kill(service!.pid, 'SIGKILL')
  await window.waitFor('.connection-card')
  // While the connection card is shown the page must not have the keyboard. Afterwards it has it
  // again, and `isKept` shows that it was not loaded anew.
  await site.waitUntil('!document.hasFocus()')
  await window.waitForGone('.connection-card')
  await site.waitUntil('isKept && document.hasFocus()')
  expect(await site.evaluate('keys.includes("Escape")')).toBe(false)
})

// Each row has a name, a host, a path and the final text. For "abc" the letters "ac" are typed,
// the caret goes between them, and "b" must land there after the visit to the terminal. In
// `/steps` the blur leads on to the select, which reports an empty value until "b" picks its
// option.
test.each([
  ['field', 'localhost', '/field', 'abc'],
  ['wiki page', 'localhost', '/editor', 'abc'],
  ['field of another site', '127.0.0.1', '/field', 'abc'],
  ['sign-in that has gone on to its next field', '127.0.0.1', '/steps', 'b'],
])('a %s in a frame is written on after its user has been in a terminal', async (_name, host, path, text) => {
  // A frame of another site cannot be read from here, so it sends its text by message, and
  // `written` holds the latest. The promise resolves with the frame's load event.
  await site.evaluate(`new Promise(onload => {
    written = ''
    onmessage = ({ data }) => (written = data)
    const frame = Object.assign(document.createElement('iframe'), { src: 'http://${host}:${port}${path}', onload })
    document.body.append(frame)
  })`)
  await site.click('iframe')
  await window.type('ac')
  await site.waitUntil('written === "ac"')
  await window.press('ArrowLeft')
  await visitTerminal()
  await site.waitUntil(`written === '${text.replace('b', '')}'`)
  // As soon as anybody types.
  await sleep(300)
  await window.type('b')
  await expect.poll(() => site.evaluate('written')).toBe(text)
  await site.evaluate(`document.querySelector('iframe').remove()`)
})

test('the keyboard comes back to the field to which Tab or the site has led it, in a frame or around it', async () => {
  // The frame stands between two inputs, with the focus in the first. Text from the frame and from
  // the inputs ends up in the same `written`, while the message "go on" makes the page focus the
  // last input.
  await site.evaluate(`new Promise(onload => {
    written = ''
    const frame = Object.assign(document.createElement('iframe'), { src: 'http://127.0.0.1:${port}/handing-on', onload })
    const around = ['input', 'input'].map(name => document.createElement(name))
    document.body.append(around[0], frame, around[1])
    onmessage = ({ data }) => data === 'go on' ? around[1].focus() : (written = data)
    oninput = ({ target }) => (written = target.value)
    around[0].focus()
  })`)
  // Takes the keyboard away twice, to the terminal and to the address field, before it types. The
  // text can only arrive if the page remembers which field had the focus.
  const type = async (text: string) => {
    await visitTerminal()
    await sleep(300)
    await window.click('.browser-address input')
    await window.press('Escape')
    await sleep(300)
    await window.type(text)
    await expect.poll(() => site.evaluate('written')).toBe(text)
  }
  await window.press('Tab')
  await site.waitUntil(`document.activeElement.localName === 'iframe'`)
  await type('in')
  // Enter commits the changed input in the frame, whose `onchange` then sends "go on".
  await window.press('Enter')
  await site.waitUntil(`document.activeElement.localName === 'input'`)
  await type('around')
  await site.evaluate(`document.querySelectorAll('iframe, input').forEach(element => element.remove())`)
})

test.each(['localhost', '127.0.0.1'])('a page has the keys of a frame at %s that has gone', async host => {
  // Any key in the frame makes the page remove it. The "y" goes to the frame and not into `keys`;
  // the "j" must reach the page, though the frame that had the keyboard is gone. The listener
  // looks `keys` up by name, so it also fills the new list.
  await site.evaluate(`new Promise(onload => {
    const frame = Object.assign(document.createElement('iframe'), { src: 'http://${host}:${port}/agreeing', onload })
    document.body.append(frame)
    onmessage = () => frame.remove()
    keys = []
  })`)
  // Nobody answers what has only just come.
  await sleep(300)
  await site.click('iframe')
  await window.type('y')
  await site.waitUntil(`!document.querySelector('iframe')`)
  // As soon as anybody types.
  await sleep(300)
  await window.type('j')
  await expect.poll(() => site.evaluate('keys')).toEqual(['j'])
})

test('a page that comes in front by itself leaves the keyboard to the files', async () => {
  await site.click('p')
  await site.evaluate(`void (popup = open('/popup'))`)
  await site.waitUntil('popup.document.hasFocus()')
  await window.evaluate(`document.querySelector('.file-tree').focus()`)
  await site.evaluate('popup.close()')
  // The arrow key is pressed only after the page has come to the front, since that is when it
  // could take the keyboard from the files.
  await site.waitUntil(`document.visibilityState === 'visible'`)
  await window.press('ArrowDown')
  await window.waitFor('.file-tree:focus .file-row.is-focused')
})

test('what cannot be loaded is explained, and comes with the next try', async () => {
  const stop = () =>
    new Promise(resolve => {
      // `close` refuses new connections and calls back once the open ones have ended. Closing
      // those right after keeps an idle one from holding it up.
      server.close(resolve)
      server.closeAllConnections()
    })
  await stop()
  await window.click('.browser-address input')
  await window.press('Control+KeyA')
  await window.type(`localhost:${port}/late`)
  await window.press('Enter')
  await window.waitFor('.browser-load-error h2', 'The server refused the connection')
  await window.waitFor('[aria-label="Back"]:enabled')
  await listen(port)
  await window.waitFor('.browser-load-error button:focus')
  // The server is back at the same port. F5 must reload the failed address although the focus is
  // on a button of the explanation.
  await window.press('F5')
  await site.waitUntil('document.title === "/late" && document.hasFocus()')
  await window.waitForGone('.browser-load-error')

  // Whether to send a form again is asked where its user sees it.
  await stop()
  // The form is sent to the address of the page itself, where nobody listens at the moment, so
  // sending it fails.
  await site.evaluate(`{
    document.body.innerHTML = '<form method="post"></form>'
    document.forms[0].submit()
  }`)
  await window.waitFor('.browser-load-error button:focus')
  await listen(port)
  await window.press('Enter')
  await window.waitUntil(`document.activeElement.matches('.shell-site.is-shown > div')`)
  // Keeps this Enter well apart from the one that raised the question, which has only just
  // appeared.
  await sleep(UNSEEN_MS)
  await window.press('Enter')
  await site.waitUntil('document.title === "/late" && document.hasFocus()')

  await site.click('p')
  // Of the two addresses only `/popup` is a page, so one tab is added and none for the mail
  // address.
  await site.evaluate(`for (const url of ['mailto:a@example.org', '/popup']) open(url, '', 'noopener')`)
  await window.waitFor('.browser-address-display', '/popup')
  await expect.poll(tabs).toBe(`shell, localhost:${port}, localhost:${port}`)
})

test('an address names nobody before its host, whose end is seen in a tab and beside other panes', async () => {
  await window.click('.view-tab.is-active .view-tab-close')
  await window.waitFor('.browser-address-display', '/late')
  // Chromium takes names that end in `.localhost` for the local machine, so this long host reaches
  // the server without a lookup.
  const host = `${'bank.example.'.repeat(12)}localhost:${port}`
  await site.evaluate(`void (location.href = 'http://bank.example:secret@${host}/login')`)
  await window.waitFor('.browser-address-display', `http://${host}/login`)
  await window.waitFor('.view-tab.is-active', host)
  // The text must stick out of its box on the left while both right edges meet within a pixel. So
  // its beginning is cut off, and the end of the host stays in sight.
  const ends = `['.browser-address-display', '.view-tab.is-active'].map(around => {
    const text = document.querySelector(around + ' .end-text')
    const [whole, seen] = [text.firstChild, text].map(element => element.getBoundingClientRect())
    return whole.left < seen.left && Math.abs(whole.right - seen.right) < 1
  })`
  expect(await window.evaluate(ends)).toEqual([true, true])
})
