/*
 * Presses keys, drops files and moves tabs while a question, a new terminal or a closing one is
 * still on its way, and checks where the input ends up. What a shell received is mostly told by
 * the files that its commands create in the home folder. The tests share one window and run in
 * order: the tabs, panes and programs that one test leaves are what the next begins with, such as
 * the sleep of the second test. Some replace functions of the page's quilfen object to choose the
 * moment of an answer.
 */
import { existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, test } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { answerOnceTyped } from '../driver/answer-once-typed'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  // As "npm start" does it, so nobody asks about the service.
  app = await launchApp({ graphicsCard: true, words: ['--set-up'] })
  window = await app.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.waitFor('.connection-dot.connected')
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
})

const count = (selector: string) => window.evaluate<number>(`document.querySelectorAll('${selector}').length`)

/** The core has sent its commands when it has answered, and the service has carried them out after that. */
const settle = () =>
  window.evaluate('quilfen.getAppPreferences().then(() => quilfen.getSnapshot()).then(() => {})')

test('the keys for copying, pasting, finding and zooming never reach the program', async () => {
  await window.setClipboardText('a')
  // The name is left open for the two pastes, which add an "a" each and make it whole-aa. After
  // the newline, head waits for a line, and touch runs only if head ends well.
  await window.type('head -1 > /dev/null && touch whole-')
  await window.press('Control+Shift+KeyV')
  await window.press('Shift+Insert')
  await window.type('\n')
  await window.waitFor('.view-tab', 'head')
  // As a Control+C in the terminal this would interrupt head, and the touch behind && would never
  // run.
  await window.press('Control+Shift+KeyC')
  await window.press('Control+Equal')
  await window.waitUntil('document.body.currentCSSZoom > 1')
  await window.press('Control+Digit0')
  await window.waitUntil('document.body.currentCSSZoom === 1')

  await window.press('Control+Shift+KeyF')
  await window.waitFor('.terminal-search input:focus')
  const widthInNarrowPane = `{
    document.querySelector('.terminal-search').style.maxWidth = '146px'
    document.querySelector('.terminal-search input').clientWidth
  }`
  expect(await window.evaluate(widthInNarrowPane)).toBeGreaterThan(60)
  await window.press('Control+KeyW')
  // What the key has set off in the service is carried out by now, and the terminal must still be
  // there to take the line that ends head.
  await settle()
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('\n')
  await expect.poll(() => existsSync(join(app.home, 'whole-aa'))).toBe(true)
})

test('no shortcut answers a question, acts behind it or waits for its end', async () => {
  // The running program is what makes closing the tab raise a question.
  await window.type('sleep 100\n')
  await window.waitFor('.view-tab', 'sleep')
  // The split is pressed before the question is there.
  await answerOnceTyped(window, 'prepareCloseSessionTab', 'D')
  await window.press('Meta+Shift+KeyW')
  await window.press('Control+Shift+KeyD')
  await window.waitFor('dialog')
  // With the question open, a new tab must not appear behind it, and Control+Enter must not answer
  // it.
  await window.press('Control+Shift+KeyT')
  await window.press('Control+Enter')
  await settle()
  expect(await count('dialog')).toBe(1)
  await window.press('Escape')
  await window.waitForGone('dialog')
  // A shortcut that had only waited for the question to end would act now, so the service gets
  // time for it before the snapshot is read.
  await settle()
  // One tab with one pane: neither the split nor the new tab took place, and the tab was not
  // closed.
  expect(
    await window.evaluate(
      'quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs.map(({ panes }) => panes.length))',
    ),
  ).toEqual([1])
})

test('a question takes Space at once, but nothing of a text that its user types on', async () => {
  await window.press('Meta+Shift+KeyW')
  await window.waitFor('dialog')
  await window.press('Space')
  await window.waitForGone('dialog')
  await window.press('Meta+Shift+KeyW')
  await window.waitFor('dialog')
  await window.type('./r')
  // Tab and Enter would complete and run the command begun with "./r". Here they must not move to
  // a button of the question and press it.
  await window.press('Tab')
  await window.press('Enter')
  expect(await count('dialog')).toBe(1)
  // Nor of one that is begun after a rest.
  await sleep(LOOKS_UP_AFTER_MS)
  // The Space follows a letter, so it belongs to a text and is no answer, unlike the single Space
  // above.
  await window.type('a ')
  expect(await count('dialog')).toBe(1)
  // Cancelling leaves sleep running, and the next test finds the panes by that title.
  await window.click('dialog button', 'Cancel')
})

test('a drop on the header of another pane takes the keyboard there', async () => {
  await window.press('Control+Shift+KeyD')
  await window.waitFor('.terminal-pane:not(.is-focused) .pane-title', 'sleep')
  await window.dropFiles('.terminal-pane:not(.is-focused) .pane-header', [app.home])
  // The pane must be marked as focused and also hold the page's focus, for the mark alone would
  // not bring the keys there.
  await window.waitFor('.terminal-pane.is-focused:focus-within .pane-title', 'sleep')
})

test('the arrow keys go on from tab to tab', async () => {
  await window.press('Control+Shift+KeyT')
  await window.waitUntil('document.querySelectorAll(".terminal-pane").length === 1')
  await window.waitFor('.terminal-host:not(.is-synchronizing) .terminal-native-input:focus')
  await window.evaluate('document.querySelector(".view-tab.is-active [role=tab]").focus()')
  // Two tabs are open, the new one with one pane and the older with two. From the new one, the
  // arrow goes round to the older (2), back (1) and round again (2).
  for (const panes of [2, 1, 2]) {
    await window.press('ArrowRight')
    await window.waitUntil(
      `document.querySelectorAll('.terminal-host:not(.is-synchronizing)').length === ${panes}`,
    )
    // The terminal that comes into view has finished synchronizing by now and must not have taken
    // the focus from the tab.
    expect(await count('.view-tab.is-active [role=tab]:focus')).toBe(1)
  }
})

test('what is typed into a question about one terminal goes to no other', async () => {
  await window.click('.terminal-pane')
  await answerOnceTyped(window, 'prepareCloseSessionTab', 'u')
  await window.press('Meta+Shift+KeyW')
  // The line "touch unseen" is typed in two halves, one before the question is waited for and one
  // while it is open.
  await window.type('tou')
  await window.waitFor('dialog')
  await window.type('ch unseen\n')
  await window.click('dialog button', 'Close')
  // Until then the terminal that closes has the keyboard again.
  await window.waitUntil('document.querySelectorAll(".view-tab").length === 1')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('touch seen\n')
  await expect.poll(() => existsSync(join(app.home, 'seen'))).toBe(true)
  // Looked at only after seen is there. The remaining shell runs its lines in order, so it would
  // have created unseen before, and a stray "tou" would have spoilt the command for seen.
  expect(existsSync(join(app.home, 'unseen'))).toBe(false)
})

test('what is typed after a drop is meant for the view that was dropped', async () => {
  await window.press('Control+Shift+KeyT')
  // While cat reads, this tab runs nothing that is typed into it but writes it to front.txt, so
  // only the shell of the other tab can create dropped! later.
  await window.type('cat > front.txt\n')
  // With its name, the tab changes its width.
  await window.waitFor('.view-tab', 'cat')
  await answerOnceTyped(window, 'mergeSessionTab')
  const [dropped, front] = await window.evaluate<{ x: number; y: number }[]>(
    `Array.from(document.querySelectorAll('.view-tab'), tab => {
      const { left, top, width, height } = tab.getBoundingClientRect()
      return { x: left + width / 2, y: top + height / 2 }
    }).slice(-2)`,
  )
  // Drags the tab next to the last onto the last one, where cat runs. Waiting for the hint makes
  // sure that the page has taken the moves before the button is let go.
  await window.pointer('mousePressed', dropped!)
  await window.pointer('mouseMoved', { ...dropped!, x: dropped!.x + 20 }, 'left')
  await window.pointer('mouseMoved', front!, 'left')
  await window.waitFor('.merge-hint')
  await window.pointer('mouseReleased', front!)
  await window.type('touch dropped!\n')
  await expect.poll(() => existsSync(join(app.home, 'dropped!'))).toBe(true)
})

test('what is typed after two tabs were closed is meant for the third', async () => {
  for (const _ of [1, 2]) {
    await window.press('Control+Shift+KeyT')
    await window.type('touch opened\n')
    await expect.poll(() => existsSync(join(app.home, 'opened'))).toBe(true)
    // Without this, the second round would find the file of the first and go on before its own
    // shell is ready.
    rmSync(join(app.home, 'opened'))
  }
  // Holds back two closings until a key is released: the first goes on at the "u" of "touch", the
  // second at the "!" of "third!". Both tabs therefore close in the middle of the line, which must
  // still reach one shell whole.
  await window.evaluate(`{
    const { closeSessionTab } = quilfen
    const typed = key => new Promise(resolve => addEventListener('keyup', e => e.key === key && resolve(), true))
    const turns = [typed('u'), typed('!')]
    quilfen.closeSessionTab = (...words) => turns.shift().then(() => closeSessionTab(...words))
  }`)
  await window.press('Meta+Shift+KeyW')
  await window.hover('.view-tab:nth-last-child(2)')
  await window.click('.view-tab:nth-last-child(2) .view-tab-close')
  await window.type('touch third!\n')
  await expect.poll(() => existsSync(join(app.home, 'third!'))).toBe(true)
})

test('a terminal that was left or closed as soon as it was asked for leads back to the one before', async () => {
  await answerOnceTyped(window, 'splitPane', 'ArrowLeft')
  await answerOnceTyped(window, 'createTemporaryTab', 'w')
  for (const [open, leave] of [
    ['Control+Shift+KeyD', 'Meta+Alt+ArrowLeft'],
    ['Control+Shift+KeyT', 'Meta+KeyW'],
  ]) {
    // The command is typed in two halves around the opening and leaving. Only a shell that gets
    // both reads "true && touch back"; the second half alone is a syntax error.
    await window.type('true ')
    await window.press(open!)
    await window.press(leave!)
    await window.type('&& touch back\n')
    await expect.poll(() => existsSync(join(app.home, 'back'))).toBe(true)
    rmSync(join(app.home, 'back'))
  }
})

test.each([
  ['is to open', 'KeyW'],
  ['has just failed to', 'KeyT'],
])('what is pressed for a terminal that %s closes and leaves no other one', async (_, failsAt) => {
  // Creating a tab fails when the given key goes down. KeyT is part of the shortcut that opens the
  // tab, so it fails at once; KeyW comes only with the closing, so until then the tab is still to
  // open.
  await window.evaluate(`{
    const pressed = new Promise(resolve => addEventListener('keydown', e => e.code === '${failsAt}' && resolve(), true))
    quilfen.createTemporaryTab = () => pressed.then(() => Promise.reject(Error('No more ${failsAt}.')))
  }`)
  const isThere = `document.querySelector('.view-tab.is-active').dataset.isThere`
  // The mark sits on the tab's element and is gone if that tab is closed, so finding it on the
  // active tab at the end shows that the tab before was kept.
  await window.evaluate(`${isThere} = 'yes'`)
  await window.press('Control+Shift+KeyT')
  if (failsAt === 'KeyT') await window.waitFor('.system-toast', `No more ${failsAt}.`)
  await window.press('Meta+Alt+ArrowLeft')
  await window.press('Meta+KeyW')
  await window.waitFor('.system-toast', `No more ${failsAt}.`)
  await window.click('.terminal-pane.is-focused')
  await window.type(`touch after-${failsAt}\n`)
  await expect.poll(() => existsSync(join(app.home, `after-${failsAt}`))).toBe(true)
  expect(await window.evaluate(isThere)).toBe('yes')
})
