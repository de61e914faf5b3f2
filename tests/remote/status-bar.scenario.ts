import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { OPENED_LOG } from '../../src/service/testing/test-environment'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { cellAt } from '../terminals/terminal-window'
import { type MachineWithPage, startMachineWithPage } from './machine-with-page'
import { showServer, withServers } from './with-servers'

/** Below those that the system hands out by itself. */
const PORT = 20_000 + (process.pid % 10_000)

let machine: MachineWithPage | undefined
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  machine = await startMachineWithPage('from the server', PORT)
  if (!machine) return
  machine.host.installService()
  app = await launchApp(withServers([machine.host]))
  window = await connectedWindow(app)
})
beforeEach(({ skip }) => {
  if (!machine) skip('This account may not make a network of its own.')
})
afterAll(() => machine?.stop())

test('the load of the shown machine stays in sight while the connection is lost, and goes on afterwards', async () => {
  const { host } = machine!
  await window.waitFor('.system-metrics-button', '% · RAM')
  await window.waitForGone('.status-routes')
  await showServer(window)
  await window.waitFor('.status-routes:not(.is-active)', 'Routes 0')

  await window.click('.system-metrics-button')
  await window.waitFor('.system-details td')
  host.line.state = 'down'
  host.cut()
  await window.waitFor('.system-details [role=alert]', 'No Machine is connected')
  await window.waitFor('.system-metrics-button', 'CPU — · RAM —')
  await window.waitFor('.system-details td')
  host.line.state = 'up'
  await window.waitForGone('.system-details [role=alert]')
  await window.press('Escape')
})

test("a link to the machine's own localhost opens through a route, which ends with its row or the core", async () => {
  const opened = () => readFileSync(join(app.home, OPENED_LOG), 'utf8').trim().split('\n')
  const forwards = () =>
    processesWith(`HOME=${app.home}`).filter(({ command }) => /^\/usr\/bin\/ssh .* -L /.test(command))
  const followLink = () =>
    window.holding('Control', async () => {
      const cell = await cellAt(window, 4, 0)
      for (const type of ['mouseMoved', 'mousePressed', 'mouseReleased'] as const)
        await window.pointer(type, cell)
    })
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  await window.type(`clear; echo http://localhost:${PORT}/page?of=it\n`)
  await window.waitUntil(`quilfen.getSnapshot()
    .then(({ temporaryTabs }) => quilfen.subscribeTerminal(temporaryTabs[0].panes[0].id))
    .then(({ grid }) => grid.lines[0].runs[0]?.text.startsWith('http'))`)

  await followLink()
  await window.waitFor('.status-routes.is-active', 'Routes 1')
  const [address] = opened()
  expect(address).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/page\?of=it$/)
  expect(await (await fetch(address!)).text()).toBe('from the server')

  await window.click('.status-routes')
  await window.waitFor('.route-row', `localhost:${PORT}`)
  const isCut = `{ const { scrollWidth, clientWidth } = document.querySelector('.route-row > strong')
    scrollWidth > clientWidth }`
  expect(await window.evaluate(isCut)).toBe(false)
  await window.click('.route-open')
  await expect.poll(opened).toHaveLength(2)
  // The keyboard stays in the picker when the pressed button goes, and returns to the terminal afterwards.
  await window.press('End')
  await window.press('Enter')
  await window.waitFor('.route-picker > .empty-note')
  await expect.poll(forwards).toEqual([])
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')

  await followLink()
  await window.waitFor('.status-routes', 'Routes 1')
  expect(forwards()).toHaveLength(1)
  app.kill()
  await expect.poll(forwards).toEqual([])
})
