/*
 * Checks in a running application how paths in the output are found and opened, and how typed
 * letters are drawn before the terminal answers. The set-up wraps two functions that the page
 * calls, so that the tests can count the lookups of paths and delay input. The second test sets
 * that delay, which then stays for the rest of the file.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { cellAt, terminalWindow } from './terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp({ graphicsCard: true })
  window = await terminalWindow(app)
  await window.evaluate(`{
    const { resolveTerminalPath, sendInput } = quilfen
    globalThis.resolved = 0
    quilfen.resolveTerminalPath = (...words) => {
      resolved++
      return resolveTerminalPath(...words)
    }
    globalThis.delayMs = 0
    quilfen.sendInput = async (...words) => {
      await new Promise(resolve => setTimeout(resolve, delayMs))
      return sendInput(...words)
    }
  }`)
})

/**
 * Only the first line of the title holds the path.
 */
const tooltip = () =>
  window.evaluate<string>('document.querySelector(".terminal-viewport").title.split("\\n")[0]')

test('a path ends where the machine knows a file, and opens by a click with Control', async () => {
  mkdirSync(join(app.home, 'notes'))
  writeFileSync(join(app.home, 'my notes.txt'), '')
  await window.type(
    `clear; printf '%s\\n' './my notes.txt' './notes are here' ./gone.txt; seq -f ./file%g 30\n`,
  )
  // Column 4 of the first row is the space in "my notes.txt", so the whole name has to be
  // recognised from a spot between its words.
  const point = async (row: number) => window.pointer('mouseMoved', await cellAt(window, 4, row))
  await expect
    .poll(async () => {
      await point(0)
      return tooltip()
    })
    .toBe(join(app.home, 'my notes.txt'))
  // Polling moved the pointer there perhaps many times, yet the machine was asked once, and not
  // for the other paths on the screen.
  expect(await window.evaluate('resolved')).toBe(1)
  await point(1)
  // The text goes on with " are here", but only "notes" exists, so the path ends there.
  await expect.poll(tooltip).toBe(join(app.home, 'notes'))

  const click = (row: number) =>
    window.holding('Control', async () => {
      const cell = await cellAt(window, 4, row)
      await window.pointer('mousePressed', cell)
      await window.pointer('mouseReleased', cell)
    })
  await click(2)
  await window.waitFor('.system-toast', 'No file at this path')
  await click(0)
  await window.waitFor('.document-toolbar', join(app.home, 'my notes.txt'))
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')
})

test('on a slow line letters are drawn ahead of the terminal, but never a password', async () => {
  await window.evaluate(`{
    const { fillText } = CanvasRenderingContext2D.prototype
    globalThis.drawnText = ''
    CanvasRenderingContext2D.prototype.fillText = function (...words) {
      drawnText += words[0]
      fillText.apply(this, words)
    }
    delayMs = 2000
  }`)
  await window.type('X')
  await window.waitUntil('drawnText.includes("X")')
  // Only the second letter is timed. With input held back for two seconds, an earlier drawing
  // cannot come from the shell.
  const startedAt = Date.now()
  await window.type('Y')
  await window.waitUntil('drawnText.includes("Y")')
  // The terminal's own answer comes later.
  expect(Date.now() - startedAt).toBeLessThan(2000)

  // This clears the two letters from the prompt, which would otherwise become part of the command.
  await window.press('Control+KeyU')
  await window.type('read -s; echo "<$REPLY>"\n')
  await window.waitUntil('drawnText.endsWith("$REPLY>\\"")')
  await window.type('QZ')
  // This is shorter than the delay of the input, so a letter drawn by now would have been drawn
  // ahead.
  await sleep(1500)
  expect(await window.evaluate('/[QZ]/.test(drawnText)')).toBe(false)
  await window.press('Enter')
  // The shell prints what it has read, which shows that the hidden letters did arrive.
  await window.waitUntil('drawnText.includes("<QZ>")')
})
