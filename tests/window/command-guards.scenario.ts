/*
 * Checks when an app command runs: for its keys, and when the core asks for it. The rows of the
 * table share one window, in which the command actions are replaced by recorders, so a row sees
 * which commands would have run, and in what order, without their effects. Each row sends the
 * whole list of commands twice, first as key events on a chosen element and then through the
 * listener that the window registered, and compares both results.
 */
import { beforeAll, expect, test } from 'vitest'
import { type AppCommand, DEFAULT_KEYBINDINGS } from '../../src/domain/shortcuts/command-registry'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithModules } from '../driver/page-modules'
import { launchTestApp } from '../shell/test-app'

let app: DrivenApp
let window: DrivenWindow

const ALL = Object.keys(DEFAULT_KEYBINDINGS) as AppCommand[]
const NONE: AppCommand[] = []

beforeAll(async () => {
  app = await launchTestApp()
  window = await windowWithModules(
    app,
    'domain/shortcuts/command-registry',
    'renderer/app/commands/command-actions',
    'renderer/app/commands/dispatch-app-commands',
    'renderer/model/state/shell-state',
    'renderer/model/state/shell-store',
  )
  // The quilfen object and the recorders must be in place before dispatchAppCommands runs, because
  // push is only filled when the window registers its listener. A stroke is split at its plus
  // signs: 'Meta+Shift+K' would give metaKey, shiftKey and the key 'K'. In plainKeys the command
  // with index 2 gets the single character U+4E02, so no two commands share a key and none needs a
  // modifier.
  await window.evaluate(`{
    document.body.innerHTML = '<p></p><aside></aside><input><dialog><button></button></dialog>'
    const commands = Object.keys(page.DEFAULT_KEYBINDINGS)
    let ran = []
    let push
    globalThis.quilfen = { onAppCommandRequested: listener => { push = listener } }
    for (const command of commands) page.commandActions[command] = () => ran.push(command)
    addEventListener('keydown', press => press.target.localName === 'aside' && press.preventDefault(), true)
    page.dispatchAppCommands()

    /** Which commands run for their keys, pressed on an element, and which when the core sends them. */
    globalThis.tryAll = (selector, keybindings = page.DEFAULT_KEYBINDINGS) => {
      const { preferences } = page.shell.getState()
      page.shell.setState({ preferences: { ...preferences, keybindings } })
      return [
        command => document.querySelector(selector).dispatchEvent(keyPress(keybindings[command])),
        push,
      ].map(request => {
        ran = []
        commands.forEach(request)
        return ran
      })
    }

    function keyPress(stroke) {
      const parts = stroke.split('+')
      const [metaKey, ctrlKey, altKey, shiftKey] = ['Meta', 'Ctrl', 'Alt', 'Shift'].map(name => parts.includes(name))
      const modifiers = { metaKey, ctrlKey, altKey, shiftKey }
      return new KeyboardEvent('keydown', { key: parts.at(-1), ...modifiers, bubbles: true, cancelable: true })
    }
    globalThis.plainKeys = Object.fromEntries(
      commands.map((command, index) => [command, String.fromCodePoint(0x4e00 + index)]),
    )
  }`)
})

test.each<[string, string, AppCommand[], AppCommand[]]>([
  ['nothing in the way', 'tryAll("p")', ALL, ALL],
  ['the keyboard in a field', 'tryAll("input")', ALL, ALL],
  ['plain keys', 'tryAll("p", plainKeys)', ALL, ALL],
  ['plain keys in a field', 'tryAll("input", plainKeys)', NONE, ALL],
  ['an open dialog', 'document.querySelector("dialog").showModal(); tryAll("button")', NONE, NONE],
  ['keys that were taken before', 'tryAll("aside")', NONE, ALL],
])('with %s', async (_case, act, byKey, fromCore) => {
  // The dialog that one row opens would still block the next; closing a closed one does nothing.
  // The argument true replaces the state, which also drops the keybindings that tryAll has set.
  await window.evaluate(
    'document.querySelector("dialog").close(); page.shell.setState(page.initialShellState(), true)',
  )
  expect(await window.evaluate(act)).toEqual([byKey, fromCore])
})
