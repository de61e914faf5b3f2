/*
 * Follows the connection between the window and its service: the first start, the loss of
 * processes, a restart of the app, and half-typed lines in terminals that are replaced. Each test
 * launches its own app, so none depends on another. Processes are found by the home folder of that
 * app and ended with SIGKILL, which gives them no chance to tidy up. What the user would notice is
 * then checked in the window, and what the shells did by the files in the home folder.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { TYPING_PAUSE_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'

/** The processes of this home folder whose command line has this part. */
function processIds({ home }: DrivenApp, part: string): number[] {
  return processesWith(`HOME=${home}`)
    .filter(({ command }) => command.includes(part))
    .map(({ pid }) => pid)
}

test('a first start asks for the language, then for the service, and installs nothing unasked', async () => {
  const app = await launchApp()
  const window = await app.mainWindow()
  // The call is recorded at once, but its answer is held back until two keys have been released. A
  // second press thus meets a dialog whose request is still open, and must not send another.
  await window.evaluate(`{
    const { chooseLanguage } = quilfen
    globalThis.choices = []
    quilfen.chooseLanguage = async code => {
      choices.push(code)
      // The second press comes before the answer.
      for (let press = 0; press < 2; press++)
        await new Promise(released => addEventListener('keyup', released, { once: true }))
      return chooseLanguage(code)
    }
  }`)
  await window.waitFor('dialog', 'Choose your language')
  // Letters without a font are all drawn as the same box.
  const pictures = await window.evaluate<string[]>(`{
    const canvas = document.createElement('canvas')
    const context = canvas.getContext('2d', { willReadFrequently: true })
    context.font = getComputedStyle(document.querySelector('dialog')).font
    Array.from('한국어简体中文日本語', letter => {
      context.clearRect(0, 0, canvas.width, canvas.height)
      context.fillText(letter, 20, 40)
      return canvas.toDataURL()
    })
  }`)
  // The three words have 3 + 4 + 3 letters and no letter occurs twice, so ten different pictures
  // are expected. Letters drawn as the same box would make the set smaller.
  expect(new Set(pictures).size).toBe(10)
  await window.press('Escape')
  await window.press('Escape')
  await window.press('Enter')
  await window.press('Enter')
  await window.waitFor('dialog', 'Install Quillfen service')
  // Four strokes were sent, yet just one choice may have reached the core.
  expect(await window.evaluate('choices')).toEqual(['en'])

  await window.press('Enter')
  await window.waitFor('.connection-card', 'Not connected to This Mac')
  await window.waitFor('.connection-card', 'This Mac has no Quillfen service')
  // Counted only after the card has said that there is no service, when the refusal has taken
  // effect.
  expect(processIds(app, 'quilfen-service')).toEqual([])

  await window.click('button', 'Retry')
  await window.click('button', 'Install service')
  await window.waitFor('[role=progressbar]')
  await window.waitForGone('.connection-block')
})

test('a lost service comes back by itself with its terminals and leaves the keyboard alone, and a restart asks nothing', async () => {
  const app = await launchApp()
  const window = await connectedWindow(app)
  await window.press('Meta+Shift+KeyT')
  await window.waitFor('.terminal-native-input:focus')
  const shells = processIds(app, 'start.bash')
  expect(shells).toHaveLength(1)
  // Else `pkill -f node`, meant for a server that hangs, would end everything, and so would the names of usual scripts.
  const commands = processesWith(`HOME=${app.home}`).map(({ command }) => command)
  expect(commands.filter(command => /\/node |run.sh|start.js/.test(command))).toEqual([])

  // The process is looked up anew for each kill, because a service that has come back has another
  // number.
  process.kill(processIds(app, 'quilfen-service.js')[0]!, 'SIGKILL')
  await window.waitFor('.connection-card', 'This Mac is offline')
  await window.press('Meta+Shift+KeyP')
  await window.waitFor('.search-palette')
  await window.waitUntil(`document.querySelector('.connection-block') === null`)
  await window.press('Escape')
  // The palette was opened while the service was away and had to outlast its return. Closing it
  // hands the keyboard back to the terminal.
  await window.waitFor('.terminal-native-input:focus')
  // The same process numbers mean that the shells lived on and were not started again.
  expect(processIds(app, 'start.bash')).toEqual(shells)

  await window.click('[aria-label="New file"]')
  await window.waitFor('.inline-name input:focus')
  process.kill(processIds(app, 'quilfen-service.js')[0]!, 'SIGKILL')
  await window.waitFor('.connection-card', 'This Mac is offline')
  await window.waitForGone('.connection-block')
  // A terminal that has just caught up is the one that might take the keyboard, so the name field
  // is checked only after that.
  await window.waitFor('.terminal-host:not(.is-synchronizing)')
  await window.waitFor('.inline-name input:focus')

  // While resizeTerminals is refused, the terminal must stay marked as synchronizing even though
  // the connection is back. answerAgain puts the original function back.
  await window.evaluate(`{
    const { resizeTerminals } = quilfen
    quilfen.resizeTerminals = () => Promise.reject(new Error('TIMED_OUT: too long'))
    globalThis.answerAgain = () => void Object.assign(quilfen, { resizeTerminals })
  }`)
  process.kill(processIds(app, 'quilfen-service.js')[0]!, 'SIGKILL')
  await window.waitFor('.connection-card', 'This Mac is offline')
  await window.waitForGone('.connection-block')
  await window.waitFor('.terminal-host.is-synchronizing')
  await window.evaluate('answerAgain()')
  process.kill(processIds(app, 'run-keeper.js')[0]!, 'SIGKILL')
  await window.waitFor('.terminal-host:not(.is-synchronizing)')

  const next = await app.restart()
  await next.waitFor('.connection-dot.connected')
  await next.waitForGone('dialog')
  const { temporaryTabs } = await next.evaluate<{ temporaryTabs: unknown[] }>('quilfen.getSnapshot()')
  // This is the terminal that the test opened at its start, still there after the restart and
  // without a question about it.
  expect(temporaryTabs).toHaveLength(1)
})

test('nothing of a line that was begun in a terminal runs in the one that follows it', async () => {
  const app = await launchApp()
  const window = await connectedWindow(app)
  const kill = (part: string) => process.kill(processIds(app, part)[0]!, 'SIGKILL')
  // Leftovers in the line would show here: `touch half; touch one` makes `half` before `one`. So
  // once the named file exists, a missing `half` proves that the line began empty.
  const expectRun = async (name: string) => {
    await window.type(`touch ${name}\n`)
    await expect.poll(() => existsSync(join(app.home, name))).toBe(true)
    expect(existsSync(join(app.home, 'half'))).toBe(false)
  }
  const hasDialog = () => window.evaluate('document.querySelector("dialog") !== null')
  await window.press('Meta+Shift+KeyT')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('mkdir gone; cd gone\n')
  await window.waitFor('.view-tab', 'gone')
  await window.press('Meta+Shift+KeyT')
  await window.waitFor('.view-tab:not(.is-active)', 'gone')
  // The plain `cd` leads home first, so `rmdir` finds the folder by its name. The first terminal's
  // folder is then gone while its shell still stands in it.
  await window.type('cd; rmdir gone\n')
  await expect.poll(() => existsSync(join(app.home, 'gone'))).toBe(false)

  // Without a newline the shell runs nothing yet; the words just wait in its line.
  await window.type('touch half; ')
  kill('run-keeper.js')
  while (!(await hasDialog())) await window.type('touch half; ')
  await window.type('touch half; ')
  // Typing goes on right up to the dialog and into it. Only after this pause does the next text
  // count as newly begun, and that text has to run.
  await sleep(TYPING_PAUSE_MS)
  await window.click('dialog button', 'Later')
  await expectRun('one')

  await window.type('touch half; ')
  kill('quilfen-service.js')
  kill('run-keeper.js')
  while (!(await hasDialog())) await window.type('touch half; ')
  mkdirSync(join(app.home, 'gone'))
  // No button is pressed this time. With the folder made again, the typing goes on until the
  // dialog has left by itself.
  while (await hasDialog()) await window.type('touch half; ')
  // This line even ends with a newline, yet it belongs to the typing begun before the loss, so it
  // must not run either.
  await window.type('touch half\n')
  await sleep(TYPING_PAUSE_MS)
  await expectRun('two')
})
