/*
 * Shows the window's dialogs, popovers and questions without the rest of the app, and checks which
 * is on top, which waits, and where the keyboard goes. Modules of the renderer are loaded into one
 * page, where the tests open dialogs through their stores and answer by key or click. State goes
 * in through setState, and shownDialogs reads the titles that result. Only the shell state is
 * reset between tests, so each test has to close what it opened elsewhere.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithModules } from '../driver/page-modules'
import { call, launchTestApp } from '../shell/test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await windowWithModules(
    app,
    'renderer/testing/dialog-samples',
    'renderer/app/commands/command-dialogs',
    'renderer/features/agents/launch/codex-launch-command',
    'renderer/features/first-run/file-access',
    'renderer/features/first-run/first-run-store',
    'renderer/features/guides/guides-store',
    'renderer/features/machines/connection-dialogs',
    'renderer/model/state/shell-state',
    'renderer/model/state/shell-store',
  )
  await window.evaluate('page.showWindowDialogs()')
})

beforeEach(() => window.evaluate('page.shell.setState(page.initialShellState(), true)'))

/**
 * The state travels as JSON, so it can hold plain data only; functions would be lost on the way.
 */
const setState = (state: object) => window.evaluate(`page.shell.setState(${JSON.stringify(state)})`)
/**
 * Gives the titles in document order. An open dialog without an h2 does not appear, so an empty
 * list does not mean that nothing is shown.
 */
const shownDialogs = () =>
  window.evaluate<string[]>(
    '[...document.querySelectorAll("dialog[open] h2")].map(title => title.textContent)',
  )

test('the list of a select opens where there is room, and Escape closes it alone', async () => {
  await window.evaluate('page.showSelectDialog()')
  await window.waitFor('.app-select-trigger', 'Number 2')
  // The first ArrowDown opens the list at Number 2, the second moves on to Number 3.
  await window.press('ArrowDown')
  await window.press('ArrowDown')
  await window.waitFor('.app-select-menu .is-active', 'Number 3')
  const gap = await window.evaluate(`{
    const box = selector => document.querySelector(selector).getBoundingClientRect()
    box('.app-select-trigger').top - box('.app-select-menu').bottom
  }`)
  // The gap is the top of the trigger minus the bottom of the list. Being positive, it also shows
  // that the list opened above.
  expect(gap).toBe(5)

  await window.press('Escape')
  await window.waitForGone('.app-select-menu')
  expect(await shownDialogs()).toEqual(['Sample'])
  // Escape has discarded Number 3, so the list opens at Number 2 again and the second ArrowUp
  // reaches Number 1.
  await window.press('ArrowUp')
  await window.press('ArrowUp')
  await window.press('Enter')
  await window.waitFor('.app-select-trigger', 'Number 1')
  await window.press('Escape')
  await window.waitForGone('dialog')
})

test('a popover stands above its button, within the window, and gives the keyboard back', async () => {
  await window.evaluate('page.showPopoverButton()')
  await window.click('button', 'Open')
  await window.waitFor('.status-popover:focus')
  // The script's value is its last expression. The semicolon before the bracket is needed, as
  // without it the bracket would read as an index into the line above.
  const distances = await window.evaluate(`{
    const { right, bottom } = document.querySelector('.status-popover').getBoundingClientRect()
    const button = document.querySelector('[aria-label="Details"]').closest('div:has(> button)').firstChild
    ;[innerWidth - right, button.getBoundingClientRect().top - bottom]
  }`)
  // 8 pixels remain to the right edge of the window and 6 between the popover and its button.
  expect(distances).toEqual([8, 6])
  await window.press('Escape')
  await window.waitForGone('.status-popover')
  // Enter can open the popover again only if Escape has given the focus back to the button.
  await window.press('Enter')
  await window.waitFor('.status-popover')
  // The press alone must close it. The release follows so that later tests do not begin with the
  // button held down.
  await window.pointer('mousePressed', { x: 20, y: 400 })
  await window.waitForGone('.status-popover')
  await window.pointer('mouseReleased', { x: 20, y: 400 })
})

test('a new user is asked one question at a time', async () => {
  // The answers settle each question without a real core. The permission for alarms is refused on
  // purpose: a refusal is an answer too, and the next question must follow.
  await window.evaluate(`{
    globalThis.quilfen = {
      chooseLanguage: async language => ({ language }),
      setTelemetryConsent: async () => ({ configured: true, consent: 'granted' }),
      requestNotificationPermission: async () => 'denied',
      isLocalAppDataAccessPromptDismissed: async () => false,
      dismissLocalAppDataAccessPrompt: async () => {},
      onLocalAppDataAccessGuideClosed: () => () => {},
    }
    page.keepFileAccessQuestion()
    page.firstRun.setState({
      telemetryStatus: { configured: true, consent: 'undecided' },
      alarmPermissionUnasked: true,
    })
  }`)
  // Together with the stores set above, this makes several questions due at once, so their order
  // and their number on the screen are put to the test.
  await setState({
    launchPhase: 'hidden',
    preferencesLoaded: true,
    languageOnboarding: { pending: true, suggested: 'en' },
    connectionState: 'connected',
    serviceIdentity: { os: 'macos' },
  })
  for (const [title, answer] of [
    ['Choose your language', 'Continue'],
    ['Help improve Quillfen Terminal', 'Share Usage Data'],
    ['Allow desktop alarms?', 'Allow Alarms'],
    ['Let AI agents explore your projects freely', 'Don’t Ask Again'],
  ] as const) {
    await window.waitFor('dialog h2', title)
    // Exactly one title may show, though the later questions are already waiting.
    expect(await shownDialogs()).toEqual([title])
    await window.click('dialog button', answer)
  }
  await window.waitForGone('dialog')
})

test('a tour makes way for questions and updates, and then begins anew', async () => {
  await setState({ launchPhase: 'hidden', languageOnboarding: { pending: false } })
  await window.evaluate(`page.guides.setState({ activeGuide: 'product' })`)
  await window.waitFor('.guide-card h2', 'Welcome to Quillfen')
  for (const [open, close] of [
    [
      'page.firstRun.setState({ fileAccessUnasked: true })',
      'page.firstRun.setState({ fileAccessUnasked: false })',
    ],
    [`page.serviceUpdateInProgress.open({ targetVersion: '2' })`, 'page.serviceUpdateInProgress.close()'],
  ] as const) {
    // The tour is moved to its second card first. When it returns with the first card, it has
    // begun anew and not merely gone on.
    await window.press('ArrowRight')
    await window.waitFor('.guide-card h2', 'Add a remote server')
    await window.evaluate(open)
    await window.waitForGone('.guide-card')
    expect(await shownDialogs()).toHaveLength(1)
    await window.evaluate(close)
    await window.waitFor('.guide-card h2', 'Welcome to Quillfen')
  }
  // The reset before each test does not reach the store of the guides, so the tour is ended here.
  await window.evaluate('page.guides.setState({ activeGuide: null })')
  await window.waitForGone('dialog')
})

test('what comes by itself waits below what the user is busy with', async () => {
  await setState({ launchPhase: 'hidden' })
  await window.evaluate('page.quickPicker.open("server")')
  await window.waitFor('.quick-picker-filter')
  // The message has fifty lines, so the dialog must still be usable, by Enter, when its text is
  // long.
  await window.evaluate(
    `page.connectionSwitchFailure.open({
      failedMachineName: 'far',
      previousMachineName: 'near',
      message: 'no route\\n'.repeat(50),
    })`,
  )
  await window.type('this')
  expect(await shownDialogs()).toEqual(['Select server'])
  // The help was asked for by the user, so it opens on top at once, while the failure goes on
  // waiting below the picker.
  await window.evaluate('page.keybindingHelp.open(true)')
  expect(await shownDialogs()).toEqual(['Select server', 'Keyboard shortcuts'])

  await window.press('Escape')
  expect(await shownDialogs()).toEqual(['Select server'])
  await window.press('Escape')
  // Only now, with both of the user's dialogs closed, does the failure get its turn.
  expect(await shownDialogs()).toEqual(['Could not connect to far'])
  await window.press('Enter')
  expect(await shownDialogs()).toEqual([])

  const question = { tone: 'error', message: 'Could not open it', buttons: ['OK'], enter: 0, escape: 0 }
  // Not awaited here, because the answer comes only with the Enter below; waiting now would block
  // the test.
  const answer = call(window, 'questionHere', question)
  await window.waitFor('.question')
  await window.evaluate('page.keybindingHelp.open(true)')
  // The help is held back by the question, which has no title that shownDialogs would find.
  expect(await shownDialogs()).toEqual([])
  await window.press('Enter')
  await answer
  await window.waitFor('dialog:modal h2', 'Keyboard shortcuts')
  await window.press('Escape')
})

test("a refusal to add Codex's option is shown in its dialog, where it can be tried again", async () => {
  await setState({ launchPhase: 'hidden' })
  // tries++ gives 0 the first time, so that call is refused; the second gets 1 and returns the
  // settings.
  await window.evaluate(`{
    let tries = 0
    globalThis.quilfen = {
      getAgentSettings: async () => ({ codexResumeCommand: 'codex' }),
      setAgentSettings: async settings => (tries++ ? settings : Promise.reject(new Error('Not now.'))),
    }
    page.codexDaemonFix.open({ pane: { paneId: 'pane' } })
  }`)
  await window.click('dialog button', 'Add --no-daemon')
  await window.waitFor('[role=alert]', 'Not now.')
  // The focus must be on the button again after the refusal, because the next Enter is what tries
  // a second time.
  await window.waitFor('button:focus', 'Add --no-daemon')
  await window.press('Enter')
  await window.waitFor('button:focus', 'Open pane')
  expect(await shownDialogs()).toEqual(['Added --no-daemon'])
  await window.press('Escape')
  await window.waitForGone('dialog')
})
