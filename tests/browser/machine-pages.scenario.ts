/*
 * Opens pages that a machine serves at its own localhost and checks that they come over SSH, that
 * their routes end with them, and that they never touch this computer's programs instead. One
 * machine, one application and one window serve all the tests, and without a machine every test is
 * skipped. `tunnels` counts the forwarding processes, so each test before the last one closes what
 * it has opened and waits for a count of zero. Pages are opened either as tabs, by keyboard and
 * mouse, or beside the tabs with `openPage`.
 */
import { createSocket } from 'node:dgram'
import { once } from 'node:events'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { networkAddresses } from '../../src/infrastructure/discovery/multicast'
import { report } from '../../src/service/agents/testing/replayed-agent'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { startAgent } from '../driver/window-with-agent'
import { launchApp } from '../launch-app'
import { type MachineWithPage, startMachineWithPage } from '../remote/machine-with-page'
import { dataFolderIn, showServer, withServers } from '../remote/with-servers'

/** Below those that the system hands out by itself. */
const PORT = 20_000 + (process.pid % 10_000)

let machine: MachineWithPage | undefined
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  // Vitest runs the function that this hook returns as its teardown. `machine` may be undefined,
  // and then the next hook starts nothing.
  machine = await startMachineWithPage('from the server', PORT)
  // Later than `afterAll`, and so than the application, whose pages may still be loading.
  return () => machine?.stop()
})
beforeAll(async () => {
  if (!machine) return
  machine.host.installService()
  app = await launchApp(
    withServers([machine.host], {
      chromiumFlags: ['--use-fake-device-for-media-stream'],
      // The user has a program of their own at the same address, which may use the camera.
      prepare(home) {
        // The grant has to be on disk before the application starts, so it is written by
        // `prepare`. It names the same origin as the machine's page, which must be refused the
        // camera all the same. The fake device makes sure that a refusal is not for want of a
        // camera.
        const grants = [[JSON.stringify([`http://localhost:${PORT}`]), ['camera']]]
        mkdirSync(dataFolderIn(home), { recursive: true, mode: 0o700 })
        writeFileSync(join(dataFolderIn(home), 'browser-permissions.json'), JSON.stringify(grants))
      },
    }),
  )
  window = await connectedWindow(app)
  await showServer(window)
})
beforeEach(({ skip }) => {
  if (!machine) skip('This account may not make a network of its own.')
})

/**
 * Takes the SSH processes of this application that forward one port (`-L`) or serve as a SOCKS
 * proxy (`-D`).
 */
const tunnels = () =>
  processesWith(`HOME=${app.home}`).filter(({ command }) => /^\/usr\/bin\/ssh .* -[LD] /.test(command))

/**
 * Fetches the page anew at each try, since there may be none yet, or another one after a
 * navigation. The text has to be equal as a whole, so an error page does not pass.
 */
const shows = (text: string) =>
  vi.waitFor(async () => {
    const site = await app.embedded('webview')
    expect(await site.evaluate('document.body.innerText')).toBe(text)
  })

/** Beside the tabs, which the user sees. */
async function openPage(url: string, machineNetwork: boolean): Promise<string> {
  // Each call makes a new id and a new profile, so that no page finds what an earlier one has
  // stored. `machineNetwork` tells whether the whole profile browses through the machine. The
  // caller gets the id because it has to destroy the view itself; closing a tab does not do it.
  const id = crypto.randomUUID()
  const { serviceId } = await window.evaluate<{ serviceId: string }>('quilfen.getSnapshot()')
  const scope = { serviceId, browserProfileId: crypto.randomUUID(), local: false, machineNetwork }
  const words = [id, url, { x: 300, y: 200, width: 500, height: 300 }, scope]
  await window.evaluate(`quilfen.createBrowserView(...${JSON.stringify(words)})`)
  return id
}

async function goTo(address: string): Promise<void> {
  await window.click('.browser-address input')
  // Selects the old address, so that the typed one takes its place instead of being added to it.
  await window.press('Control+KeyA')
  await window.type(address)
  await window.press('Enter')
}

test('the machine’s own localhost opens in a tab, whose route ends with it', async () => {
  const address = `localhost:${PORT}`
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type(address)
  await window.waitFor('.search-result.is-active', address)
  await window.press('Enter')
  await window.waitFor('.view-tab.is-active', address)
  await shows('from the server')
  await window.waitFor('.browser-address', `http://${address}/`)
  await window.click('.browser-site-button')
  await window.waitFor('.site-info', `http://${address}`)
  await window.press('Escape')
  // The machine could have opened the tab by itself.
  const history = () => window.evaluate('quilfen.listBrowserHistory()')
  await expect.poll(history).toMatchObject([{ isUnasked: true }])
  expect(tunnels()).toHaveLength(1)
  await window.click('[aria-label="More browser actions"]')
  await window.click('[role="menuitem"]', 'Open in default browser')
  // Another program finds the machine's page at this end of the route.
  await expect.poll(() => app.opened()).toEqual([expect.stringMatching(/^http:\/\/127\.0\.0\.1:\d+\/$/)])

  // An address with a name and a password in it is refused with a message, and the page that was
  // there stays.
  await goTo(`http://me:secret@${address}/`)
  await window.waitFor('.browser-message', 'Detected URL is not routable.')
  await shows('from the server')
  // The first way ends with the wrong address.
  await goTo('localhost:0')
  await window.waitFor('.browser-load-error', 'http://localhost:0/')
  await expect.poll(tunnels).toEqual([])
  await goTo(address)
  // Going back to the first address needs a route again, and it must be one, not one more beside a
  // leftover.
  await expect.poll(tunnels).toHaveLength(1)
  await shows('from the server')

  const settingsFile = join(machine!.host.folder, 'config')
  const settings = readFileSync(settingsFile, 'utf8')
  const routes = () => window.evaluate('quilfen.listPortForwards()')
  // The route is ended first, so that the reload below has to ask for a new one and meets the
  // changed settings.
  process.kill(tunnels()[0]!.pid)
  await expect.poll(tunnels).toEqual([])
  // The line goes to the top because the SSH server takes the first value that it finds for a
  // keyword. Put at the end, it could be overruled by an earlier one.
  writeFileSync(settingsFile, `AllowTcpForwarding no\n${settings}`)
  await window.click('[aria-label="Reload"]')
  await expect.poll(routes).toMatchObject([{ isForbidden: true }])
  writeFileSync(settingsFile, settings)
  // With the old settings back, a plain reload must be enough: the refusal is not kept, and the
  // same entry loses its mark.
  await window.click('[aria-label="Reload"]')
  await expect.poll(routes).toMatchObject([{ isForbidden: false }])
  await expect.poll(tunnels).toHaveLength(1)
  await window.waitForGone('.browser-load-error')
  await shows('from the server')
  // What the page opens has a way of its own.
  const site = await app.embedded('webview')
  // For a second, a button keeps the keyboard from a page over which the pointer is not.
  await sleep(1000)
  // A press in the page also gives it the user activation that Chromium wants before a script may
  // open a window.
  await site.click('body')
  // `void` keeps the new window object out of the result, which has to be handed back to the test.
  await site.evaluate(`void open('/more')`)
  await window.waitFor('.browser-address-display', '/more')
  // The first of the two closes the tab that the page opened, the second the page's own. Only then
  // may no route be left.
  await window.press('Meta+KeyW')
  await window.waitForGone('.browser-address-display', '/more')
  await window.press('Meta+KeyW')
  await window.waitForGone('.view-tab', address)
  await expect.poll(tunnels).toEqual([])
  await vi.waitFor(() => expect(app.embedded('webview')).rejects.toThrow('No webview is open.'))
  // Chromium's words about the load without a tunnel, and about the page's icon when the tab closes before that.
  app.pageErrors.length = 0
})

/** Which ways to write an address of one's own computer lead the machine's pages to its server on 127.0.0.1. */
const OWN_HOSTS = {
  localhost: true,
  'app.localhost': true,
  '127.1': true,
  '0.0.0.0': true,
  '[::ffff:127.0.0.1]': true,
  '127.0.0.2': false,
  '[::1]': false,
}

test('no address leads a machine’s page to a program of this computer, whose rights it has not, either', async () => {
  let connections = 0
  // Listens at this computer's own addresses on the same port that the page has on the machine,
  // over TCP and UDP. Whatever goes round the route arrives here and is counted, and the count
  // must still be 0 at the end.
  for (const address of ['127.0.0.1', '127.0.0.2', '::1', ...networkAddresses()]) {
    const server = createServer(socket => {
      connections++
      socket.destroy()
    })
    // `once` rejects on an error event, so an address that cannot be taken fails the test instead
    // of leaving a gap in the watch.
    await once(server.listen(PORT, address), 'listening')
    const calls = createSocket(address === '::1' ? 'udp6' : 'udp4', () => void connections++)
    calls.bind(PORT, address)
    await once(calls, 'listening')
    onTestFinished(() => {
      server.close()
      calls.close()
    })
  }
  const id = await openPage(`http://localhost:${PORT}/`, false)
  await shows('from the server')
  const site = await app.embedded('webview')
  const answers = new Map<string, boolean>()
  for (const host of Object.keys(OWN_HOSTS)) {
    await window.evaluate(`quilfen.navigateBrowserView('${id}', 'http://${host}:${PORT}/')`)
    answers.set(host, (await site.evaluate('document.body?.innerText')) === 'from the server')
  }
  expect(Object.fromEntries(answers)).toEqual(OWN_HOSTS)

  // Another address of the machine gets what a form sends.
  await window.evaluate(`quilfen.navigateBrowserView('${id}', 'http://127.0.0.1:${PORT}/')`)
  await site.evaluate(`document.body.innerHTML = '<form method="post" action="http://localhost:${PORT}/sent">'
    document.forms[0].submit()`)
  await expect.poll(() => site.evaluate('location.href')).toBe(`http://localhost:${PORT}/sent`)
  await shows('from the server')

  // Both outcomes become a plain word, so a refusal is compared by its name and does not reject
  // the evaluation.
  const camera = `navigator.mediaDevices.getUserMedia({ video: true }).then(() => 'given', ({ name }) => name)`
  expect(await site.evaluate(camera)).toBe('NotAllowedError')
  // Calls have a way of their own. This one has until the end of the test to get through.
  await site.evaluate(`void (async () => {
    const urls = ['localhost', '127.0.0.1', '127.0.0.2', '[::1]'].map(host => 'stun:' + host + ':${PORT}')
    globalThis.call = new RTCPeerConnection({ iceServers: [{ urls }] })
    call.createDataChannel('')
    await call.setLocalDescription()
  })()`)
  // Every computer has a name that a look-up leads to itself: its own.
  const servers = [...Object.keys(OWN_HOSTS), hostname(), ...networkAddresses()].map(
    host => `//${host}:${PORT}/`,
  )
  // Tries each address in four ways: from a worker, by a WebSocket, in a frame, and with a POST
  // over HTTPS. The addresses begin with two slashes, so each way puts its own scheme before them,
  // as in `ws:` + `//127.1:20005/`. Whether a try succeeds does not matter, only that it is over:
  // `finally`, `onclose` and a frame's `onload` also come after a failure. The last `then` drops
  // the results, among them event objects that could not be handed back.
  await site.evaluate(`Promise.allSettled(${JSON.stringify(servers)}.flatMap(server => {
    const inWorker = "fetch('http:" + server + "', { mode: 'no-cors' }).finally(() => postMessage(0))"
    const worker = new Worker(URL.createObjectURL(new Blob([inWorker])))
    const socket = new WebSocket('ws:' + server)
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.src = 'http:' + server
    return [
      new Promise(resolve => (worker.onmessage = resolve)),
      new Promise(resolve => (socket.onclose = resolve)),
      new Promise(resolve => (frame.onload = resolve)),
      fetch('https:' + server, { mode: 'no-cors', method: 'POST', body: 'secret' }),
    ]
  })).then(() => {})`)
  // Checked only after every try is over, since a connection could otherwise still be on its way.
  expect(connections).toBe(0)
  await window.evaluate(`quilfen.destroyBrowserView('${id}')`)
  await expect.poll(tunnels).toEqual([])
  app.pageErrors.length = 0
})

test('a link in a document of the machine leads to the machine, too', async () => {
  const folder = join(machine!.host.home, 'docs')
  mkdirSync(folder)
  // The query and the fragment are there to show that the link is changed in its host and port
  // only: `/start?now#top` must arrive whole at the end of the route.
  writeFileSync(join(folder, 'guide.md'), `[Our site](http://localhost:${PORT}/start?now#top)`)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(folder)}, 'Docs')`)
  await window.click('.workspace-row', 'Docs')
  await window.click('.file-row', 'guide.md')
  await window.click('.document-mode', 'Preview')
  await window.click('.markdown a', 'Our site')
  await window.waitFor('.git-status-bar', 'Routes 1')
  const opened = () => app.opened().at(-1)!
  await expect.poll(opened).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/start\?now#top$/)
  // This request comes from the test's own process, and so it shows that the route serves programs
  // outside the application, too.
  expect(await (await fetch(opened())).text()).toBe('from the server')
  // No tab belongs to this route and could end it, so it is closed by its id. The status bar has
  // just shown that it is the only one.
  await window.evaluate('quilfen.listPortForwards().then(([{ id }]) => quilfen.closePortForward(id))')
  await expect.poll(tunnels).toEqual([])
})

test('a profile that browses through the machine reaches what only the machine knows', async () => {
  // With `machineNetwork` set, the name is left to the machine to resolve. The port is the same as
  // in the other tests.
  const id = await openPage(`http://intranet.test:${PORT}/`, true)
  await shows('from the server')
  expect(tunnels()).toHaveLength(1)
  // As by a broken line.
  process.kill(tunnels()[0]!.pid)
  await expect.poll(tunnels).toEqual([])
  // The navigation finds the route gone and has to bring up a new one before the page can load.
  // One process afterwards shows that the old one was replaced.
  await window.evaluate(`quilfen.navigateBrowserView('${id}', 'http://intranet.test:${PORT}/again')`)
  await shows('from the server')
  expect(tunnels()).toHaveLength(1)
  await window.evaluate(`quilfen.destroyBrowserView('${id}')`)
  await expect.poll(tunnels).toEqual([])
})

test('a review is finished while the line is cut, and its agent then reaches the page again', async () => {
  const { host } = machine!
  const { agent, quilfen } = await startAgent(window, host.home)
  const address = `http://localhost:${PORT}/`
  await quilfen('review', 'browser', address)
  await window.waitFor('.browser-agent.is-connected', 'Codex')
  await shows('from the server')
  await window.click('.browser-comment')
  await window.click('.browser-review-layer')
  await window.waitFor('.browser-review-composer')
  await window.enter('Make it green')
  await window.press('Control+Enter')
  await window.click('.browser-review-drafts > .primary-button')
  // Half of the note is typed before the line is cut and half after it. The agent must get the
  // whole word "Thanks", so the cut may not empty the field.
  await window.enter('Tha')

  host.line.state = 'down'
  host.cut()
  await window.waitForGone('.server-switcher-trigger:has(.connection-dot.connected)')
  await window.enter('nks')
  await window.press('Control+Enter')
  // The dialog closes while the line is still down. The review therefore has to be kept until the
  // machine can be reached again.
  await window.waitForGone('dialog')
  host.line.state = 'up'
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)')
  // Slow enough for the agent to ask while the page is still getting its new way.
  host.line.roundTripMs = 300
  agent.say(report('state=idle:app=codex'))
  // The note comes first and then the numbered drafts. The carriage return at the end is the key
  // that sends the text off in a terminal.
  await expect.poll(agent.heard).toMatch(/Reviewer note: Thanks\n\n1\. Make it green\n.*\r$/s)
  await expect.poll(tunnels).toHaveLength(1)
  const { stdout } = await quilfen('browser', 'navigate', '--url', `${address}next`)
  // The lookahead runs over the whole rest of the output, line breaks included, so the words of an
  // error page anywhere in it fail the test.
  expect(stdout).toMatch(/^navigated → \S+next"\n(?!.*can’t be reached)/s)
  // Chromium's words about loads that the cut line has ended.
  const others = app.pageErrors.splice(0).filter(text => !text.endsWith('net::ERR_EMPTY_RESPONSE'))
  // `splice(0)` has emptied the list while reading it. Errors of any other kind than the empty
  // responses are not expected from the cut and fail the test here.
  expect(others).toEqual([])
})
