import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { OPENED_LOG } from '../../src/service/testing/test-environment'
import { connectedWindow } from '../driver/connected-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { cellAt } from '../terminals/terminal-window'
import { startMachineWithPage } from './machine-with-page'
import { showServer, withServers } from './with-servers'

/** Below those that the system hands out by itself. */
const PORT = 20_000 + (process.pid % 10_000)

test('the status bar tells how busy the shown machine is, and which of its ports lead here', async ({
  skip,
}) => {
  const machine = await startMachineWithPage('from the server', PORT)
  if (!machine) return skip('This account may not make a network of its own.')
  onTestFinished(() => machine.stop())
  machine.host.installService()
  const app = await launchApp(withServers([machine.host]))
  const window = await connectedWindow(app)
  const opened = () => readFileSync(join(app.home, OPENED_LOG), 'utf8').trim().split('\n')
  const forwards = () =>
    processesWith(`HOME=${app.home}`).filter(
      ({ command }) => command.startsWith('/usr/bin/ssh') && command.includes(' -L '),
    )

  await window.waitFor('.system-metrics-button', '% · RAM')
  await window.waitForGone('.status-routes')
  await showServer(window)
  await window.waitFor('.status-routes:not(.is-active)', 'Routes 0')

  await window.click('.system-metrics-button')
  await window.waitFor('.system-details td')
  machine.host.line.state = 'down'
  machine.host.cut()
  await window.waitFor('.system-details [role=alert]', 'No Machine is connected')
  await window.waitFor('.system-metrics-button', 'CPU — · RAM —')
  await window.waitFor('.system-details td')
  machine.host.line.state = 'up'
  await window.waitForGone('.system-details [role=alert]')
  await window.press('Escape')

  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  await window.type(`clear; echo http://localhost:${PORT}/page?of=it\n`)
  const follow = () =>
    window.holding('Control', async () => {
      const cell = await cellAt(window, 4, 0)
      for (const type of ['mouseMoved', 'mousePressed', 'mouseReleased'] as const)
        await window.pointer(type, cell)
    })
  await follow()
  await window.waitFor('.status-routes.is-active', 'Routes 1')
  const [address] = opened()
  expect(address).toMatch(/^http:\/\/127\.0\.0\.1:\d+\/page\?of=it$/)
  expect(await (await fetch(address!)).text()).toBe('from the server')

  await window.click('.status-routes')
  await window.waitFor('.route-row', `localhost:${PORT}`)
  await window.click('.route-open')
  await expect.poll(opened).toHaveLength(2)
  await window.click('.route-close')
  await window.waitFor('.route-empty')
  await expect.poll(forwards).toEqual([])

  await window.press('Escape')
  await follow()
  await window.waitFor('.status-routes', 'Routes 1')
  expect(forwards()).toHaveLength(1)
  app.process.kill('SIGKILL')
  await expect.poll(forwards).toEqual([])
})
