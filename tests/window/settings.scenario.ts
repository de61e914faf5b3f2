/*
 * Drives the settings dialog in the app's real window and checks what reaches the preferences
 * file, the service and the desktop. The setup starts an SSH host, a private bus and a
 * notification service on it before the app. The tests then share one app, one home folder and the
 * variable `window`, so their order matters, and each has to leave the dialog closed for the next.
 * A test opens a tab, edits rows through the small helpers and ends by saving or cancelling. To
 * reach states that last only a moment, some tests replace a function of `quilfen` in the page
 * with one that delays or fails.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { AlarmTarget } from '../../src/domain/alarms/alarm'
import type { ServiceSettings } from '../../src/domain/machines/service-settings'
import type { AppPreferences } from '../../src/domain/preferences/app-preferences'
import { SETTINGS_INDEX } from '../../src/domain/settings/settings-index'
import { SETTINGS_TABS } from '../../src/domain/settings/settings-pages'
import { t } from '../../src/locales/i18n'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { serveNotifications } from '../driver/notification-service'
import { scriptOf } from '../driver/page-modules'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { dataFolderIn, withServers } from '../remote/with-servers'
import { terminalWindow } from '../terminals/terminal-window'

let host: SSHHost
let bus: PrivateBus
let desktop: Awaited<ReturnType<typeof serveNotifications>>
let app: DrivenApp
/**
 * The helpers read this variable at each call, so the last test can point them at a second window
 * by assigning it.
 */
let window: DrivenWindow

beforeAll(async () => {
  ;[host, bus] = await Promise.all([startSSHHost(), startPrivateBus()])
  // The bus has to run first: the notification service attaches to it, and the app is launched
  // with its environment variables.
  desktop = await serveNotifications(bus)
  app = await launchApp(withServers([host], { variables: bus.environment }))
  host.installService()
  window = await terminalWindow(app)
})
afterAll(() => Promise.all([desktop.stop(), host.stop(), bus.stop()]))

/**
 * The result is a plain selector, so callers can add to it: `${row(id)} input` is the field inside
 * the row.
 */
const row = (id: string) => `[data-setting-id="${id}"]`
/**
 * Gives the raw text, read from disk anew, so that two readings can be compared character for
 * character.
 */
const preferencesFile = () => readFileSync(join(dataFolderIn(app.home), 'preferences.json'), 'utf8')
const stored = (): AppPreferences => JSON.parse(preferencesFile())
/**
 * Asks whichever machine the window shows now. After a switch to Server 1 the same call gives that
 * server's settings.
 */
const serviceSettings = () => window.evaluate<ServiceSettings>('quilfen.getServiceSettings()')
const paneCount = () =>
  window.evaluate('quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0].panes.length)')
const showTab = (tab: string) => window.click('.dialog-tabs button', tab)

async function open(tab: string): Promise<void> {
  await window.press('Meta+Comma')
  await showTab(tab)
}

/**
 * The option is looked for in the whole page and not in the row, so no other list may be open at
 * the time.
 */
async function choose(id: string, option: string): Promise<void> {
  await window.click(`${row(id)} .app-select-trigger`)
  await window.click('[role="option"]', option)
}

async function fill(id: string, text: string): Promise<void> {
  await window.click(`${row(id)} input`)
  // With the old text selected, typing replaces it. Otherwise 800 typed into a field that holds
  // 700 would be added to it.
  await window.evaluate('document.activeElement.select()')
  await window.type(text)
}

async function record(command: string, stroke: string): Promise<void> {
  await window.click('.shortcut-field', command)
  await window.press(stroke)
}

/**
 * Waiting for the dialog to go means that a refused save fails here, and that callers read stored
 * values only after the save.
 */
async function save(): Promise<void> {
  await window.click('.primary-button', 'Save')
  await window.waitForGone('dialog')
}

/**
 * Leaves the dialog open with its edits, so the caller can correct a row and save again.
 */
async function saveRefused(sentence: string): Promise<void> {
  await window.click('.primary-button', 'Save')
  await window.waitFor('.modal-error', sentence)
}

async function cancel(): Promise<void> {
  await window.press('Escape')
  await window.waitForGone('dialog')
}

/** Neither a Mac, nor a package that knows where its updates are. */
const NOT_OFFERED_HERE = ['application.file-access', 'application.updates']

test('every row that can be searched for is in its tab, and has a name', async () => {
  await window.click('[data-guide="settings"]')
  await window.waitFor('[role="tab"]:focus', 'Appearance')
  for (const tab of SETTINGS_TABS) {
    // The arrow key at the end of each turn moves both selection and focus, so SETTINGS_TABS must
    // have the order of the tabs on screen.
    await window.waitFor('[role="tab"][aria-selected="true"]:focus', t(`settings.tabs.${tab}`))
    const ids = SETTINGS_INDEX.filter(row => row.tab === tab)
      .map(({ id }) => id)
      .filter(id => !NOT_OFFERED_HERE.includes(id))
    // A tab can be selected before its rows are there, as Terminal first has to load its settings.
    // A tab without a single row offered here would break this line.
    await window.waitFor(row(ids[0]!))
    const shownIds = await window.evaluate<string[]>(
      `[...document.querySelectorAll('[data-setting-id]')].map(row => row.dataset.settingId)`,
    )
    // Both lists are sorted, so the order of the rows is free, but a row that is missing, unlisted
    // or doubled fails.
    expect(shownIds.sort()).toEqual(ids.sort())
    expect(await window.unnamedControls()).toEqual([])
    await window.press('ArrowDown')
  }

  // The first Escape may close only the list of themes. The settings must still be there for the
  // second one.
  await window.click(`${row('appearance.color-theme')} button`)
  await window.press('Escape')
  await window.waitForGone('[role="listbox"]')
  await window.waitFor('.settings-content')
  await cancel()
})

test('a key that comes before the settings are painted keeps the keyboard where it has led', async () => {
  // A mutation callback runs before the browser paints next, which no key sent from outside could
  // be sure to do. It waits for a tab to have focus, stops observing, and sends one ArrowDown,
  // which leads from Appearance to Customization.
  await window.evaluate(`{
    const opening = new MutationObserver(() => {
      const tab = document.querySelector('[role="tab"]:focus')
      if (!tab) return
      opening.disconnect()
      tab.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }))
    })
    opening.observe(document, { subtree: true, attributeFilter: ['open'] })
  }`)
  await window.press('Meta+Comma')
  await window.waitFor('[role="tab"][aria-selected="true"]:focus', 'Customization')
  await cancel()
})

test('a row that waits for the service is pointed out once it is there', async () => {
  // Makes the module's exports available in the page as `page`, so the test can call
  // highlightSetting itself.
  await window.evaluate(await scriptOf(['renderer/features/settings/highlight-setting.ts']))
  // Holds back the answer to the next request until `answer()` is called. The real function is put
  // back first, so later requests are not delayed.
  await window.evaluate(`{
    const { getServiceSettings } = quilfen
    quilfen.getServiceSettings = () => {
      quilfen.getServiceSettings = getServiceSettings
      return new Promise(answer => { globalThis.answer = answer }).then(getServiceSettings)
    }
  }`)
  await open('Terminal')
  await window.waitFor('.settings-content', 'Loading terminal settings…')
  // The row is asked for while only the loading text is there, and the settings arrive straight
  // afterwards. The mark must then appear on the row and go again by itself.
  await window.evaluate(`page.highlightSetting(document.querySelector('.settings-content'), 'terminal.scrollback')
    answer()`)
  await window.waitFor(`${row('terminal.scrollback')}[data-setting-highlight]`)
  await window.waitForGone('[data-setting-highlight]')
  await cancel()
})

test('shortcuts are recorded without being run, and must differ', async () => {
  const before = preferencesFile()
  await open('Shortcuts')
  // Another shortcut still has this stroke, so Save is refused and the file stays as it was. The
  // same stroke is accepted further down, after other shortcuts have been changed.
  await record(t('app.shortcuts.split-right'), 'Meta+Shift+KeyX')
  await saveRefused('Keyboard shortcuts must be unique.')
  expect(preferencesFile()).toBe(before)

  await record(t('app.shortcuts.close-pane'), 'Control+Shift+KeyW')
  await record(t('app.shortcuts.close-view'), 'Meta+Alt+KeyW')
  // A modifier alone is no shortcut and must not overwrite one: close-view is still Meta+Alt+W in
  // the file.
  await window.press('Shift')
  // Here Shift+Tab is recorded instead of moving the focus back.
  await record(t('app.shortcuts.selectAgent', { number: 9 }), 'Shift+Tab')
  await record(t('app.shortcuts.split-right'), 'Meta+Shift+KeyX')
  // The keyboard alone gets to the next field, and saves.
  for (const stroke of ['Tab', 'Shift+KeyD', 'Shift+Tab', 'Enter']) await window.press(stroke)
  await window.waitForGone('dialog')
  // Strokes are pressed by key code and stored by letter, so KeyX becomes X. Control+Shift+KeyW is
  // expected as Meta+W.
  expect(stored().keybindings).toMatchObject({
    'split-right': 'Meta+Shift+X',
    'close-pane': 'Meta+W',
    'agent-9': 'Shift+Tab',
    'close-view': 'Meta+Alt+W',
    'split-down': 'Shift+D',
  })

  await window.click('.terminal-viewport')
  // The capital D matches Shift+D, which split-down has just been given. In a terminal it must
  // still be typed: the file appears and there is still one pane.
  await window.type('touch ~/Done\n')
  await expect.poll(() => existsSync(join(app.home, 'Done'))).toBe(true)
  expect(await paneCount()).toBe(1)
  await window.press('Meta+Shift+KeyX')
  await expect.poll(paneCount).toBe(2)
})

test('a test alarm follows the choice of sound that is not saved yet', async () => {
  // `void` drops what the subscription returns, so that evaluate does not have to hand it over.
  await window.evaluate('globalThis.chimes = 0; void quilfen.onChimeRequested(() => chimes++)')
  await open('Alarms')
  // Each turn flips the unsaved sound switch. The first turns it off, so there is a notice and 0
  // chimes; the second turns it on again, so there are two notices and 1 chime.
  for (const count of [1, 2]) {
    await window.click(row('alarms.sound'))
    await window.click('button', 'Send test alarm')
    await expect.poll(() => desktop.notices.length).toBe(count)
    // Once the row says that the alarm was shown, the chimes can be counted. Counting earlier
    // could miss one that is still to come.
    await window.waitFor(row('alarms.test'), t('app.alarms.testShown'))
    expect(await window.evaluate('chimes')).toBe(count - 1)
  }
  await cancel()
})

test('an alarm opens a tab, and the pane of one that is clicked behind the dialog gets the keyboard afterwards', async () => {
  const paneId = await window.evaluate<string>(
    'quilfen.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0].panes[0].id)',
  )
  await clickAlarm({ settingsPage: 'settings.paths' })
  await window.waitFor('[role="tab"][aria-selected="true"]:focus', 'Paths')
  // Counting starts after the first alarm, so only the click on the second one makes it 1.
  await window.evaluate('globalThis.clicks = 0; void quilfen.onAlarmActivated(() => clicks++)')
  await clickAlarm({ workspaceId: '', sessionTabId: '', paneId })
  // The click has to reach the page while the dialog is still open; closing it earlier would test
  // an ordinary activation.
  await window.waitUntil('clicks === 1')
  await window.click('button', 'Cancel')
  await window.waitFor(`[data-workbench-leaf-id="${paneId}"]:focus-within`)
})

async function clickAlarm(target: AlarmTarget): Promise<void> {
  const alarm = { title: 'Done', body: '', category: 'test', sound: false, delivery: 'always', target }
  // Waits for the app to have shown the alarm, because the click goes to whatever notice is last
  // in the list.
  await window.evaluate(`quilfen.showAlarm(${JSON.stringify(alarm)})`)
  desktop.click(desktop.notices.length - 1)
}

test('a refused terminal setting stores nothing, and edits never reach another machine', async () => {
  const [own, before] = [await serviceSettings(), preferencesFile()]
  // The id of the local service, kept to address it later while the window shows another machine.
  const { serviceId } = await window.evaluate<{ serviceId: string }>('quilfen.getSnapshot()')
  await open('Terminal')
  // A valid edit beside the invalid shell. It belongs to the preferences file, which must stay
  // unchanged too while Save is refused.
  await choose('terminal.cursor', 'Block')
  await fill('terminal.default-shell', 'sh')
  await saveRefused('Invalid shell path.')
  await fill('terminal.default-shell', '/nowhere')
  await saveRefused('/nowhere')
  // The pattern is anchored, so nothing may stand before the sentence that the user reads.
  expect(await window.evaluate(`document.querySelector('.modal-error').textContent`)).toMatch(/^The shell/)
  expect([await serviceSettings(), preferencesFile()]).toEqual([own, before])

  // This edit is meant for the local machine and is still unsaved when the window switches to the
  // server.
  await fill('terminal.default-shell', '/bin/true')
  await switchBehindDialog('Server 1')
  // Waits for the server's own shell to replace the edit. `/bin/true` does not end in `sh`, so
  // this cannot pass too early.
  await window.waitUntil(`document.querySelector('input[lang]')?.value.endsWith('sh')`)
  await save()
  const far = await serviceSettings()
  // The cursor style belongs to the app and survives the switch, while the shell edit belonged to
  // the other machine and is dropped.
  expect([far.version, stored().terminalCursorStyle]).toEqual(['1', 'block'])
  // Settings that carry the local service's id must be turned down while the window shows the
  // server.
  await expect(
    window.evaluate(`quilfen.replaceServiceSettings(${JSON.stringify(far)}, '${serviceId}')`),
  ).rejects.toThrow('another Machine')
  await switchBehindDialog('This Mac')
  expect(await serviceSettings()).toEqual(own)

  await open('Browser')
  // The real save is carried out, but its answer is held until `quilfen.arrive()`. That leaves
  // time to switch machines between the first change and the second.
  await window.evaluate(`{
    const { saveBrowserProfiles } = quilfen
    quilfen.saveBrowserProfiles = async (...words) => {
      quilfen.saveBrowserProfiles = saveBrowserProfiles
      const saved = await saveBrowserProfiles(...words)
      await new Promise(arrive => (quilfen.arrive = arrive))
      return saved
    }
  }`)
  await window.click(`${row('browser.profile-network')} [role="switch"]`)
  // It waits for the answer to the first change.
  await window.evaluate(`document.querySelector('${row('browser.profiles')} button').focus()`)
  // Asks for a second change, which is still waiting when the window moves to the server. Once the
  // first answer arrives it has to be refused, not sent to the new machine.
  await window.press('Enter')
  await switchBehindDialog('Server 1')
  await window.evaluate('quilfen.arrive()')
  await window.waitFor('.modal-error', 'The window shows another machine now')
  const profiles = await window.evaluate(
    'quilfen.getSnapshot().then(({ browserProfilesJson }) => browserProfilesJson)',
  )
  // The snapshot now comes from the server, whose profiles must not have received the waiting
  // change.
  expect(profiles).not.toContain('"name"')
  await cancel()
  await switchBehindDialog('This Mac')
})

/** As a click on an alarm of that machine does. */
async function switchBehindDialog(machine: string): Promise<void> {
  // Clicked by script, because the pointer cannot reach the switcher behind an open dialog.
  await window.evaluate(`document.querySelector('.server-switcher-trigger').click()`)
  await window.waitFor('.machine-row', machine)
  await window.evaluate(
    `[...document.querySelectorAll('.machine-row')].find(row => row.textContent.includes('${machine}')).click()`,
  )
  // The trigger must show both the machine's name and a live connection, so callers can ask that
  // machine straight away.
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', machine)
}

test('failures are shown, and leave a way on', async () => {
  // The settings fail once, so that Retry finds the real function again. Ending the backend fails
  // at each call, so the app lives on for the tests below.
  await window.evaluate(`{
    const { getServiceSettings } = quilfen
    quilfen.getServiceSettings = async () => {
      quilfen.getServiceSettings = getServiceSettings
      throw new Error('No answer.')
    }
    quilfen.terminateLocalBackendAndQuit = () => Promise.reject(new Error('It will not end.'))
  }`)
  await open('Terminal')
  await window.waitFor('.modal-error', 'No answer.')
  await window.click('.settings-content button', 'Retry')
  await window.waitFor(row('terminal.scrollback'))
  await showTab('Application')
  await window.click('button', 'Terminate and Quit…')
  await window.click('[role="alertdialog"] button', 'OK')
  await window.waitFor('.modal-error', 'It will not end.')
  // After the failure the button must be enabled again, so that the user can try once more.
  await window.waitFor('button:enabled', 'Terminate and Quit…')

  await showTab('Connections')
  await window.waitFor('.device-attempt', 'Connected now')
  await window.click('button', 'Server Settings')
  await window.waitForGone('.settings-content')
  await window.waitFor('.server-form')
  await cancel()
})

test('what the user edits while a slow line saves stays open until the next Save, whatever happens beside it', async () => {
  // The preferences are really stored, and only the answer is held back. `answer` is cleared
  // because an earlier test has left a function there, which would end the wait below at once.
  await window.evaluate(`{
    const { setAppPreferences } = quilfen
    quilfen.setAppPreferences = async preferences => {
      quilfen.setAppPreferences = setAppPreferences
      const stored = await setAppPreferences(preferences)
      await new Promise(answer => { globalThis.answer = answer })
      return stored
    }
    globalThis.answer = undefined
  }`)
  await open('Terminal')
  await fill('terminal.scrollback', '700')
  await window.click('.primary-button', 'Save')
  // From here on the first save is written but not yet answered, which is when the next edits are
  // made.
  await window.waitUntil('answer')
  await fill('terminal.scrollback', '800')
  await choose('terminal.cursor', 'Underline')
  await window.evaluate('answer()')
  // The first save holds what was in the field when Save was clicked, not the 800 typed since.
  expect((await serviceSettings()).scrollbackLines).toBe(700)
  // Looks only among processes with this app's home, so the service of another app is not hit.
  const service = processesWith(`HOME=${app.home}`).find(({ command }) =>
    command.includes('quilfen-service.js'),
  )
  // A process cannot catch SIGKILL, so the service ends without a word and the window has to
  // connect anew.
  process.kill(service!.pid, 'SIGKILL')
  // A slip of the hand beside the dialog.
  for (const type of ['mousePressed', 'mouseReleased'] as const) await window.pointer(type, { x: 9, y: 400 })
  // The old connection must be seen to go first. Waiting only for a connected state could be met
  // by the one that is about to break.
  await window.waitForGone('.server-switcher-trigger .connected')
  await window.waitFor('.server-switcher-trigger .connected')
  // Works only if the dialog has outlived the answer, the lost service and the click beside it.
  await save()
  expect([(await serviceSettings()).scrollbackLines, stored().terminalCursorStyle]).toEqual([
    800,
    'underline',
  ])
})

test('Save acts in every window, and keeps what another one has changed meanwhile', async () => {
  await open('Terminal')
  await choose('terminal.font', 'Menlo')
  await fill('terminal.scrollback', '500')
  await showTab('Appearance')
  await window.evaluate(`document.querySelector('${row('appearance.app-scale')} input').focus()`)
  // One step to the left takes the scale to 95%.
  await window.press('ArrowLeft')

  // With the same home, this launch asks the running app for a second window and then exits.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const first = window
  const second = (await app.windows(2))[1]!
  window = second
  await second.waitFor('.connection-dot.connected')
  await second.click('[data-guide="settings"]')
  await choose('appearance.color-theme', 'Dark')
  await showTab('Terminal')
  await second.click(row('terminal.retain-sessions'))
  // Saved while the first window still has its dialog open, with values read before this change.
  await save()

  window = first
  // Has to write only what was edited here. Writing all its values would undo the dark theme and
  // the switch set in the other window.
  await save()
  for (const each of [first, second]) {
    await each.waitUntil(`document.documentElement.dataset.theme === 'dark'`)
    // Rounded, because the zoom is a fraction that need not be exactly 0.95.
    await each.waitUntil('Math.round(document.body.currentCSSZoom * 100) === 95')
  }
  // After a restart the values can only come from what was stored, not from the memory of a
  // window.
  window = await app.restart()
  await window.waitFor('.connection-dot.connected')
  expect(await window.evaluate('quilfen.getAppPreferences()')).toMatchObject({
    colorTheme: 'dark',
    terminalFontFamily: expect.stringMatching(/^Menlo/),
    appScale: 0.95,
  })
  // One record with an edit from each window: the scrollback from the first, the switch from the
  // second.
  expect(await serviceSettings()).toMatchObject({
    scrollbackLines: 500,
    retainSessionsAfterLastDetach: false,
  })
})
