import { readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { servicePaths } from '../../src/service/service-paths'
import type { Session } from '../../src/shell/chromium/protocol'
import type { DrivenApp } from '../driver'
import { connectProtocol } from '../driver/connect-protocol'
import { connectedWindow } from '../driver/connected-window'
import { countObjects } from '../driver/count-objects'
import type { DrivenWindow } from '../driver/driven-window'
import { countWakeUps, processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'

const FIRST_ROUNDS = 5
/** The window also draws things anew that have nothing to do with a round, and keeps their last two drawings. */
const ROUNDS = 20
/** Each opens a process, and leaves less to chance. */
const SITE_ROUNDS = 12
/** A single forgotten listener keeps more objects than this. */
const FEW = 5

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp({ graphicsCard: true })
  writeFileSync(join(app.home, 'notes'), 'one\ntwo\n')
  window = await connectedWindow(app)
  await window.evaluate(`(async () => {
    for (const label of ['one', 'two']) await quilfen.createWorkspace(${JSON.stringify(app.home)}, label)
  })()`)
  await showWorkspace('one')
})

/** Without the pointer: it draws a row once more or not, as the frames fall, and React keeps the last two drawings. */
async function showWorkspace(name: string): Promise<void> {
  await window.waitFor('.workspace-select', name)
  await window.evaluate(
    `[...document.querySelectorAll('.workspace-select')].find(row => row.textContent === '${name}').click()`,
  )
  await window.waitFor('.workspace-row.is-active', name)
  await window.waitFor('.terminal-native-input:focus')
  // Until then the page holds its requests for the terminal's picture and size.
  await window.waitUntil('!document.querySelector(".is-synchronizing")')
}

/** What each round leaves behind that should leave everything as it was. */
async function leftByRound(
  count: () => Promise<number>,
  round: () => Promise<void>,
  rounds = ROUNDS,
): Promise<number> {
  const play = async (times: number) => {
    for (let played = 0; played < times; played++) await round()
    return atRest(count)
  }
  // What is kept on purpose is there after the first ones.
  const before = await play(FIRST_ROUNDS)
  const left = (await play(rounds)) - before
  // A page also holds things for a while, seldom hundreds at once. What stays for good is still there after some more.
  return (left < FEW * rounds ? left : Math.min(left, (await play(FIRST_ROUNDS)) - before)) / rounds
}

/** What has been closed takes a moment to end. */
async function atRest(count: () => Promise<number>): Promise<number> {
  for (let last = await count(); ; ) {
    await sleep(500)
    const now = await count()
    if (now === last) return now
    last = now
  }
}

/** Opens the developer tools of one of the application's programs, which tells their address where it tells all. */
async function inspect(program: string): Promise<Session> {
  const { pid } = processesWith(`HOME=${app.home}`).find(({ command }) => command.includes(program))!
  const first = await toolsOpenedBy(() => process.kill(pid, 'SIGUSR1'))
  // All programs open them at the same port first.
  const expression = `setTimeout((tools = process.getBuiltinModule('inspector')) => { tools.close(); tools.open(0) })`
  return toolsOpenedBy(() => void first.send('Runtime.evaluate', { expression }))
}

async function toolsOpenedBy(open: () => void): Promise<Session> {
  const findAddresses = () => {
    const told = app.output + readFileSync(servicePaths(app.home).log, 'utf8')
    return [...told.matchAll(/listening on (ws:\S+)/g)].map(([, address]) => address!)
  }
  const known = findAddresses()
  open()
  const address = await vi.waitUntil(() => findAddresses().find(found => !known.includes(found)))
  return (await connectProtocol(address)).browser
}

test('a quiet terminal lets the computer rest, and so does a document', async () => {
  const wakeUpsInSecond = async () => {
    const before = countWakeUps(app.home)
    await sleep(1000)
    return countWakeUps(app.home) - before
  }
  await expect.poll(wakeUpsInSecond, { timeout: 30_000 }).toBeLessThan(20)

  await window.click('.file-row', 'notes')
  await window.click('.view-tab.is-preview', 'notes')
  await window.waitFor('.cm-content:focus')
  await window.press('ArrowDown')
  await expect.poll(wakeUpsInSecond, { timeout: 30_000 }).toBeLessThan(20)
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')
})

test('what moves for hours does so by a timer, not with every picture of the screen', async () => {
  await window.evaluate(`{
    globalThis.sign = document.createElement('i')
    sign.className = 'spinner'
    sign.textContent = '*'
    document.body.append(sign)
  }`)
  await window.waitUntil('sign.getAnimations()[0].playState === "paused"')
  const time = await window.evaluate('sign.getAnimations()[0].currentTime')
  await window.waitUntil(`sign.getAnimations()[0].currentTime > ${time}`)
  await window.evaluate('sign.remove()')
})

test('a page keeps nothing of terminals that it no longer shows', async () => {
  const switchTwice = async () => {
    await showWorkspace('two')
    await showWorkspace('one')
  }
  expect(await leftByRound(() => window.countObjects(), switchTwice)).toBeLessThan(FEW)
})

test('a pane that comes to the front draws on the canvas of the one that has gone', async () => {
  const canvas = 'document.querySelector(".terminal-webgl-canvas")'
  await window.evaluate(`globalThis.first = ${canvas}; 0`)
  await showWorkspace('two')
  expect(await window.evaluate(`first === ${canvas}`)).toBe(true)
  await showWorkspace('one')
})

test('no program keeps anything of a closed tab', async () => {
  const programs: Session[] = []
  for (const name of ['app/core', 'quilfen-service.js run', 'run-keeper.js'])
    programs.push(await inspect(name))
  const openAndClose = async () => {
    await window.press('Meta+KeyT')
    await window.waitFor('.view-tab:nth-child(2).is-active')
    await window.press('Meta+Shift+KeyW')
    await window.waitForGone('.view-tab:nth-child(2)')
  }
  const count = async () => {
    const counts = await Promise.all(programs.map(countObjects))
    return counts.reduce((sum, objects) => sum + objects)
  }
  expect(await leftByRound(count, openAndClose)).toBeLessThan(FEW)
  // The last one may still be ending.
  await expect
    .poll(() => processesWith(`HOME=${app.home}`).filter(({ command }) => command.includes('start.bash')))
    .toHaveLength(2)
})

test('a page keeps nothing of a closed site', async () => {
  const server = createServer((_, response) => void response.end('A page'))
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  const address = `http://localhost:${(server.address() as AddressInfo).port}/`
  await window.rightClick('.new-tab-button')
  await window.click('.row', 'Browser')
  await window.click('dialog input[type="text"]')
  await window.press('Control+KeyA')
  await window.enter(address)
  await window.click('.primary-button')
  await window.waitFor('.browser-address-display', new URL(address).host)
  // Without the pointer and the keys, which wait for a drawn frame each time.
  const closeSite = async () => {
    await window.evaluate(`document.querySelector('.view-tab.is-active .view-tab-close').click()`)
    await window.waitUntil(`!document.querySelector('controlledframe')`)
  }
  await closeSite()
  const openAndClose = async () => {
    await window.evaluate(`document.querySelector('.new-tab-button')
      .dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }))`)
    await window.waitFor('.row', 'Browser')
    await window.evaluate(
      `[...document.querySelectorAll('.row')].find(row => row.textContent.startsWith('Browser')).click()`,
    )
    await window.waitUntil(`document.querySelector('controlledframe')`)
    await closeSite()
  }
  expect(await leftByRound(() => window.countObjects(), openAndClose, SITE_ROUNDS)).toBeLessThan(FEW)
})

test('a terminal is drawn again after the graphics driver has failed, and leaves the keyboard where it is', async () => {
  await window.press('Control+Tab')
  await window.evaluate(`{
    globalThis.reached = document.activeElement
    globalThis.failed = document.querySelector('.terminal-webgl-canvas')
    const driver = failed.getContext('webgl2').getExtension('WEBGL_lose_context')
    failed.addEventListener('webglcontextlost', () => setTimeout(() => driver.restoreContext()))
    driver.loseContext()
  }`)
  await window.waitUntil('!failed.isConnected')
  await window.waitFor('.terminal-webgl-canvas')
  await window.waitForGone('.is-synchronizing')
  expect(
    await window.evaluate('document.activeElement === reached && !reached.matches(".terminal-native-input")'),
  ).toBe(true)
})
