/*
 * Drags the tabs, panes and divider of one running app with simulated pointer input, then waits
 * for the page to show the outcome. Before each test, `beforeEach` rebuilds the same start: tabs
 * a, b and c, with a in front and split into three views, which `shows` spells `A3 b c`. A drag
 * runs through `pull`, `pullOn` and `letGo`: `point` turns a place into page coordinates, and the
 * shared `pointer` carries the last one to the release. Strings given to `window.evaluate` run in
 * the page.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
})

beforeEach(async () => {
  // Tabs of the test before are closed first. Closing takes two calls: the token of the first goes
  // into the second, with the same layout version. The new tabs are made one after the other,
  // which fixes their order.
  await window.evaluate(`(async () => {
    const { temporaryTabs } = await quilfen.getSnapshot()
    for (const { id, layoutVersion } of temporaryTabs) {
      const { token } = await quilfen.prepareCloseSessionTab(id, layoutVersion)
      await quilfen.closeSessionTab(id, layoutVersion, token)
    }
    for (const name of ['a', 'b', 'c']) {
      const { id } = await quilfen.createTemporaryTab()
      await quilfen.renameSessionTab(id, name)
    }
  })()`)
  await shows('A b c')
  await window.click('[aria-label="Split right"]')
  await shows('A2 b c')
  await window.click('[aria-label="Split down"]')
  await shows('A3 b c')
})

/** The tabs in order, the active one in capitals, each with the number of its views if there are more than one. */
const shows = (tabs: string) =>
  expect
    .poll(() =>
      window.evaluate(`[...document.querySelectorAll('.tab-strip .view-tab')]
        .map(tab => tab.matches('.is-active') ? tab.textContent.toUpperCase() : tab.textContent)
        .join(' ')`),
    )
    .toBe(tabs)

/** A point within an element: which one of the selector, and how far across and down it. */
type Place = [selector: string, index: number, across: number, down: number]
const tab = (index: number, across = 0.5): Place => ['.tab-strip .view-tab', index, across, 0.5]
const header = (index: number): Place => ['.pane-header', index, 0.3, 0.5]
const canvas = (across: number, down: number): Place => ['.canvas', 0, across, down]

/**
 * Measures anew on each call, as drops move things about. A left edge at 100 and a width of 200
 * make `across` 0.9 the x of 280.
 */
async function point([selector, index, across, down]: Place): Promise<{ x: number; y: number }> {
  // Tabs slide to new places.
  await window.waitUntil('document.getAnimations().length === 0')
  return window.evaluate(`{
    const { left, top, width, height } = document.querySelectorAll('${selector}')[${index}].getBoundingClientRect();
    ({ x: left + width * ${across}, y: top + height * ${down} })
  }`)
}

/**
 * Set by `pullOn` and read by `letGo`, so a release needs a `pullOn` before it.
 */
let pointer = { x: 0, y: 0 }

async function pull(from: Place, to: Place): Promise<void> {
  await window.pointer('mousePressed', await point(from))
  await pullOn(to)
}

async function pullOn(to: Place): Promise<void> {
  pointer = await point(to)
  // Two moves with the button held, so that the pointer travels over the target instead of just
  // appearing on it.
  await window.pointer('mouseMoved', { ...pointer, x: pointer.x - 5 }, 'left')
  await window.pointer('mouseMoved', pointer, 'left')
}

const letGo = () => window.pointer('mouseReleased', pointer)

async function drop(from: Place, to: Place): Promise<void> {
  await pull(from, to)
  await letGo()
}

test('a tab dropped on the side of another stands beside it', async () => {
  await drop(tab(0), tab(2, 0.9))
  await shows('b c A3')
  await drop(tab(1), tab(0, 0.1))
  await shows('C b a3')
})

test('a group joins another after a rest on its tab, and not before', async () => {
  await pull(tab(1), tab(0))
  await sleep(300)
  await letGo()
  // `shows` would accept the unchanged tabs at once; this wait gives a late join the time to show.
  await sleep(300)
  await shows('A3 b c')

  await pull(tab(1), tab(2))
  await window.waitFor('.merge-hint', 'c ready to split')
  // The rest brings c to the front while b is still held. The release then adds b's only view to
  // c, and b's tab is gone.
  await shows('a3 b C')
  await letGo()
  await shows('a3 C2')
})

test('a pane dropped among the tabs gets a tab of its own', async () => {
  await drop(header(0), ['.tab-strip-drag-space', 0, 0.5, 0.5])
  await window.waitUntil('document.querySelectorAll(".tab-strip .view-tab").length === 4')
  await window.click('.tab-strip .view-tab', 'a')
  await window.waitUntil('document.querySelectorAll(".terminal-pane").length === 2')
})

test('Escape ends a drag and brings back what was in front', async () => {
  await pull(tab(0), tab(1))
  await window.waitFor('.merge-hint', 'b ready to split')
  await pullOn(canvas(0.9, 0.5))
  await window.waitFor('.browser-dock-preview', 'Place right')
  await window.press('Escape')
  // The button is still down after Escape, and letting go must not dock anything.
  await letGo()
  await shows('A3 b c')
  expect(await window.evaluate('document.querySelector(".browser-dock-preview")')).toBe(null)
})

test('views stay the same elements wherever they are docked, and lie where the layout has their places', async () => {
  // The mark sits on the element itself, so a pane that was built anew would lack it.
  await window.evaluate('document.querySelectorAll(".terminal-pane").forEach(pane => { pane.isOld = true })')
  const sides = [canvas(0.1, 0.5), canvas(0.5, 0.95), canvas(0.9, 0.5), canvas(0.5, 0.05), canvas(0.6, 0.6)]
  for (let round = 0; round < 4; round++) {
    for (const side of sides) await drop(header(round % 3), side)
  }
  // Counts the slots whose pane is a new element or has another position or size than the slot.
  const misplaced =
    await window.evaluate(`[...document.querySelectorAll('[data-workbench-slot]')].filter(slot => {
    const pane = document.querySelector('[data-pane-id="' + slot.dataset.workbenchSlot + '"]')
    const [place, shown] = [slot, pane].map(element => JSON.stringify(element.getBoundingClientRect()))
    return !pane.isOld || place !== shown
  }).length`)
  expect(misplaced).toBe(0)
  // The layout's own split, not one of the service.
  await window.waitFor('.canvas > [data-split-node-id^="workbench-split-"]')
})

test('a divider stops at a tenth of the split, where the narrowest pane still holds its buttons', async () => {
  const divider = '.direction-row > .split-divider'
  await drop([divider, 0, 0.5, 0.2], canvas(0.01, 0.2))
  await window.waitUntil(`document.querySelector('${divider}').ariaValueNow === '10'`)
  await window.evaluate(`document.querySelector('.canvas').style.width = '200px'`)
  // The width test waits until the panes have shrunk with the canvas. A button counts as free if
  // the point 8 pixels below the middle of its top edge hits it or something within it, not an
  // element that covers it.
  await window.waitUntil(`[...document.querySelectorAll('.pane-header button')].every(button => {
    const pane = button.closest('.terminal-pane').getBoundingClientRect()
    const { left, right, top } = button.getBoundingClientRect()
    const isFree = button.contains(document.elementFromPoint((left + right) / 2, top + 8))
    return pane.width < 200 && left >= pane.left && right <= pane.right && isFree
  })`)
})
