/*
 * Checks that a machine which sends nonsense, or far too much, harms neither the window nor the
 * way to other machines. Some tests replace functions of `quilfen` in the page to get an exact
 * wrong answer, and others let a proxy between host and application change what the service says.
 * The tests share one window and run in order: they expect Server 1 in front, an open terminal to
 * copy from, and the real functions back in place. A replaced `getSnapshot` takes effect once a
 * new terminal makes the window read its state again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { LyingService } from './lying-service'
import { type SSHHost, startSSHHost } from './ssh-host'
import { showServer, withServers } from './with-servers'

let host: SSHHost
let lies: LyingService
let app: DrivenApp
let window: DrivenWindow

// The proxy replaces the installed program, so the service has to be there first, and the
// application must start later to connect through it. The terminal opened here gives the tests a
// genuine tab from which they build their false ones.
beforeAll(async () => {
  host = await startSSHHost()
  host.installService()
  lies = new LyingService(host)
  app = await launchApp(withServers([host]))
  window = await connectedWindow(app)
  await showServer(window)
  await window.click('.rail-nav-item', 'New terminal')
  // The first time it opens later than the Escape below.
  await window.click('.notification-history-button')
  await window.waitFor('.notification-history')
  await window.press('Escape')
})
afterAll(async () => {
  lies.stop()
  await host.stop()
})

test('hundreds of agents at work are moved only where they are in sight', async () => {
  // The false tabs are copies of the real one with new ids, so everything but their number is
  // plausible. `readSnapshot` stays in the page, and the next tests use it without setting it
  // again.
  await window.evaluate(`{
    globalThis.readSnapshot = quilfen.getSnapshot
    quilfen.getSnapshot = async () => {
      const snapshot = await readSnapshot()
      const [tab] = snapshot.temporaryTabs
      const agent = { kind: 'claude', state: 'WORKING', sessionId: '', displayName: 'Busy' }
      const sessionTabs = Array.from({ length: 300 }, (_, index) => {
        const pane = { ...tab.panes[0], id: 'pane' + index, agent: { ...agent, id: 'agent' + index } }
        return { ...tab, id: 'tab' + index, panes: [pane], root: { id: 'leaf' + index, paneId: pane.id } }
      })
      return { ...snapshot, workspaces: [{ id: 'w', label: 'Busy', rootPath: '/', sessionTabs }] }
    }
    void quilfen.createTemporaryTab()
  }`)
  await window.waitFor('.workspace-agent-row .working')
  const count = 'document.querySelectorAll(".workspace-agent-row .working").length'
  // The rows are all in the page, so fewer than 150 animations means that rows out of sight stand
  // still.
  expect(await window.evaluate(count)).toBe(300)
  expect(await window.evaluate('document.getAnimations().length')).toBeLessThan(150)
  // Puts the real function back for the next test. `void` is there because a function would
  // otherwise be the result of the evaluation.
  await window.evaluate('void (quilfen.getSnapshot = readSnapshot)')
})

// The terminal is named "This Mac" like the local machine, so the typed text fits both. Enter
// takes the preferred result, which has to be the machine.
test('the typed name of another machine leads there, also when a terminal calls itself the same', async () => {
  await window.evaluate(`{
    quilfen.getSnapshot = async () => {
      const snapshot = await readSnapshot()
      const [tab] = snapshot.temporaryTabs
      const pane = { ...tab.panes[0], id: 'titled' }
      const sessionTabs = [{ ...tab, id: 'tab', name: 'This Mac', panes: [pane], root: { id: 'leaf', paneId: pane.id } }]
      return { ...snapshot, workspaces: [{ id: 'w', label: 'Shop', rootPath: '/', sessionTabs }] }
    }
    void quilfen.createTemporaryTab()
  }`)
  await window.waitFor('.workspace-row', 'Shop')
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette input:focus')
  await window.type('this mac')
  // Enter is pressed only after the terminal is listed too, or the machine might win merely for
  // want of a rival.
  await window.waitFor('.search-result', 'Terminal · Shop')
  await window.press('Enter')
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', 'This Mac')
  await window.evaluate('void (quilfen.getSnapshot = readSnapshot)')
  // The search has led to the local machine, and the following tests need the other one in front.
  await showServer(window)
})

/** Whatever the machine asks can be left without an answer. */
async function leaveDialogs(): Promise<void> {
  // One dialog may follow another, so Escape is pressed at every attempt until none is left.
  // Without a dialog the expression gives undefined, which ends the wait.
  await expect
    .poll(async () => {
      await window.press('Escape')
      return window.evaluate('document.querySelector("dialog")?.innerText')
    })
    .toBeUndefined()
}

test('a machine that loses one terminal after another does not keep its user from the others', async () => {
  // Every reading reports one more lost terminal under a new id, "lost1", then "lost2", so the
  // window cannot treat it as already known.
  await window.evaluate(`{
    let lost = 0
    quilfen.getSnapshot = async () => {
      const snapshot = await readSnapshot()
      const [tab] = snapshot.temporaryTabs
      const pane = { ...tab.panes[0], id: 'lost' + ++lost, restorationIssue: 'Gone' }
      const added = { ...tab, id: 'tab' + lost, panes: [pane], root: { id: 'leaf' + lost, paneId: pane.id } }
      return { ...snapshot, temporaryTabs: [...snapshot.temporaryTabs, added] }
    }
    void quilfen.createTemporaryTab()
  }`)
  await window.waitFor('dialog h2', 'Some terminals can’t be recovered')
  await leaveDialogs()
  // Causes another reading, and with it another loss, right before the menu is opened. The list of
  // machines must still come up.
  await window.evaluate('quilfen.createTemporaryTab()')
  await window.click('.server-switcher-trigger')
  await window.waitFor('.machine-row', 'This Mac')
  await window.press('Escape')
  await window.evaluate('void (quilfen.getSnapshot = readSnapshot)')
})

test('a machine that has many new terminals at every change opens a few of them at a time', async () => {
  // Each reading brings 30 new ids, and the `reduce` nests their leaves into one tree of splits:
  // the first two, then that pair with the third, and so on. The observer notes how many surfaces
  // were added to the canvas in one batch of changes.
  await window.evaluate(`{
    let added = 0
    globalThis.opened = []
    new MutationObserver(changes => {
      const nodes = changes.flatMap(({ addedNodes }) => [...addedNodes])
      opened.push(nodes.filter(node => node.matches?.('.workbench-surface')).length)
    }).observe(document.querySelector('.canvas'), { childList: true })
    quilfen.getSnapshot = async () => {
      const snapshot = await readSnapshot()
      const [tab] = snapshot.temporaryTabs
      const panes = Array.from({ length: 30 }, () => ({ ...tab.panes[0], id: 'many' + ++added, restorationIssue: 'Gone' }))
      const leaves = panes.map(({ id }) => ({ id: 'leaf' + id, paneId: id }))
      const root = leaves.reduce((first, second) => ({ id: 'split' + second.id, paneId: '', branch: { axis: 'RIGHT', ratio: 0.5, first, second } }))
      return { ...snapshot, temporaryTabs: [{ ...tab, panes, root }] }
    }
    void quilfen.createTemporaryTab()
  }`)
  await window.waitUntil('document.querySelectorAll(".workbench-surface").length === 30')
  // All 30 are there by now, so the largest batch shows whether they came in portions or at one
  // stroke.
  expect(await window.evaluate('Math.max(...opened)')).toBeLessThan(10)
  await window.evaluate('void (quilfen.getSnapshot = readSnapshot)')
  // The false terminals were also reported as lost, so their dialogs have to go before the next
  // test can click anything.
  await leaveDialogs()
  await window.evaluate('quilfen.createTemporaryTab()')
})

// Each of these seeds has once left the window empty.
test.each([8, 87, 92])('a machine that lies does not take the window from the others (%i)', async seed => {
  // While the seed is set, the answers of the service are changed too, and `tell` adds events that
  // nobody asked for. The same seed gives the same lies for the same kind of message, so a failure
  // can be repeated.
  lies.seed = seed
  lies.tell()
  // After a change the window reads everything anew.
  await window.evaluate('quilfen.createTemporaryTab().then(quilfen.getSnapshot).catch(() => {})')
  await leaveDialogs()
  await window.click('.notification-history-button')
  await window.press('Escape')
  // Ends the lying, but what the window has already taken in remains. The menu has to work in
  // spite of it.
  lies.seed = undefined
  await window.click('.server-switcher-trigger')
  await window.waitFor('.machine-row', 'This Mac')
  await window.press('Escape')
})

test('what cannot be drawn hides nothing beside it, and never the way to another machine', async () => {
  // Some lies end the connection, which is then made anew, and its folder read.
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', 'Server 1')
  await window.waitFor('.file-parent-row')
  // An object stands where the name of a file should be, so drawing the entry fails. The click on
  // the parent row makes the sidebar read a folder through the replaced function.
  await window.evaluate(`{
    const { listDirectory } = quilfen
    quilfen.listDirectory = async path => ({ ...(await listDirectory(path)), entries: [{ path: '/a', name: {} }] })
    document.querySelector('.file-parent-row').click()
  }`)
  // The failure is shown inside the sidebar, and the rail beside it has to be still there.
  await window.waitFor('.file-sidebar-panel [role="alert"]')
  await window.waitFor('.left-rail')

  await window.evaluate(`{
    globalThis.readSnapshot = quilfen.getSnapshot
    quilfen.getSnapshot = async () => {
      const { temporaryTabs, ...snapshot } = await readSnapshot()
      return { ...snapshot, temporaryTabs: temporaryTabs.map(tab => ({ ...tab, name: {} })) }
    }
    void quilfen.createTemporaryTab()
  }`)
  // Here the names of the terminals themselves cannot be drawn, so a notice takes the place of the
  // window's content. It carries a machine switcher of its own, which the next steps use to get
  // away.
  await window.waitFor('.window-failure', 'Server 1 cannot be shown')
  await window.evaluate('void (quilfen.getSnapshot = readSnapshot)')
  await window.click('.window-failure .server-switcher-trigger')
  await window.click('.machine-row', 'This Mac')
  await window.waitFor('.left-rail .server-switcher-trigger:has(.connection-dot.connected)', 'This Mac')
  // The failed drawings must have been recorded as page errors. `splice` also takes them off the
  // application's list, since this test has caused them on purpose.
  expect(app.pageErrors.splice(0)).not.toEqual([])
})
