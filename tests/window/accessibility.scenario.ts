/*
 * Drives one window by keys and clicks, and checks where the keyboard goes and what a screen
 * reader is told. The tests share that window and run in order: the split made by the second is
 * not undone before the third walks through the panes. Tests that open something close it again,
 * so that the next one does not type into it.
 */
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { terminalWindow } from '../terminals/terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await terminalWindow(app)
})

test('a screen reader finds the lines that the terminal in use shows, also of its scrollback', async () => {
  await window.type('seq 1000\n')
  const lines = () => window.evaluate(`document.querySelector('[role=log]')?.innerText`)
  // The last part wants one more line after 1000, the prompt, so the output is complete before the
  // page is scrolled. The typed command holds 1000 too, but its output has pushed it far out of
  // reach of a single page up.
  await expect.poll(lines).toMatch(/\n999\n1000\n.+$/)
  await window.press('Shift+PageUp')
  await expect.poll(lines).not.toContain('1000')
})

test('Tab selects the pane that it leads into, and a pane says when its shell has ended', async () => {
  // Kept as source text, because the page has to work it out anew at every use.
  const selected = 'document.querySelector(".terminal-pane.is-focused").dataset.paneId'
  const old = await window.evaluate(selected)
  await window.press('Meta+KeyD')
  await window.waitFor('.pane-header')
  // The new pane gets the keyboard a moment after it is selected.
  await window.waitUntil(`${selected} !== '${old}'`)
  await window.waitFor('.is-focused .terminal-native-input:focus')
  await window.waitUntil('!document.querySelector(".is-synchronizing")')
  const first = await window.evaluate(selected)
  await window.press('Control+Tab')
  // Tab is pressed until some terminal has the keyboard, however many controls lie between. The
  // wait after the loop then proves that it is the other pane and that it became the selected one.
  while (!(await window.evaluate('document.activeElement.matches(".terminal-native-input")'))) {
    await window.press('Tab')
  }
  await window.waitUntil(`${selected} !== '${first}'`)
  await window.type('exit\n')
  await window.waitFor('.is-focused .pane-exited')
  // The mark must be on the selected pane alone, which shows that "exit" went where the selection
  // said.
  await window.waitForGone('.terminal-pane:not(.is-focused) .pane-exited')
})

test('whatever keys have reached keeps the keyboard when the window gets it again', async () => {
  const isInTerminal = () => window.evaluate('document.activeElement.matches(".terminal-native-input")')
  await window.press('Control+Shift+Tab')
  await window.waitFor('.pane-close:focus')
  while (!(await isInTerminal())) {
    // Imitates the window getting the keyboard back and gives the page a frame to react. If the
    // element lost its focus, its own tag without children is returned, so that the failure names
    // it.
    const loser = await window.evaluate(`(async () => {
      const reached = document.activeElement
      dispatchEvent(new FocusEvent('focus'))
      await new Promise(requestAnimationFrame)
      return document.activeElement === reached ? null : reached.cloneNode().outerHTML
    })()`)
    expect(loser).toBe(null)
    await window.press('Shift+Tab')
  }
})

test('every control has a name for a screen reader', async () => {
  // Each key is the selector that proves the opener worked. It also names the culprit in a
  // failure, and its disappearance allows the next opener to start.
  const openers = {
    '.terminal-host input': () => window.press('Meta+KeyF'),
    '.quick-picker-list': () => window.press('Meta+KeyS'),
    '.keybinding-help': () => window.press('Meta+Shift+Slash'),
    'dialog input': () => window.press('Meta+KeyN'),
    '.context-menu': () => window.rightClick('.view-tab'),
    '.server-switcher-menu:focus': () => window.click('.server-switcher-trigger'),
    '.path-chooser': async () => {
      await window.click('.menu-bar button', 'File')
      await window.press('ArrowDown')
      // The menu leaves the keyboard where it is.
      await window.waitFor('.only-spoken', 'Open File or Folder')
      await window.press('Enter')
    },
  }
  for (const [opened, open] of Object.entries(openers)) {
    await open()
    await window.waitFor(opened)
    expect(await window.unnamedControls(), opened).toEqual([])
    await window.press('Escape')
    await window.waitForGone(opened)
  }
})

test('Tab stays in a popover that ends with a choice', async () => {
  await window.click('.system-metrics-button')
  await window.waitFor('.system-details input')
  // One Tab could land inside by the plain order of controls, so a second one follows.
  for (let place = 0; place < 2; place++) {
    await window.press('Tab')
    await window.waitFor('.system-details :focus')
  }
  await window.press('Escape')
  await window.waitForGone('.system-details')
})

test('keys close a tab, and the keyboard goes to what comes in front', async () => {
  await window.press('Meta+KeyT')
  // Matches only a tab that follows another, so its disappearance further down means that a single
  // tab is left.
  await window.waitFor('.view-tab + .view-tab.is-active')
  // The tab itself needs the keyboard, as the terminal would take Delete for its shell.
  await window.evaluate(`document.querySelector('[role=tab][aria-selected=true]').focus()`)
  await window.press('Delete')
  await window.waitForGone('.view-tab + .view-tab')
  await window.waitFor('.terminal-native-input:focus')
})
