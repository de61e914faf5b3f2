/*
 * Checks which Control strokes a browser page takes on Linux and on a Mac, where Control with a
 * letter is left to the site.
 */
import { expect, onTestFinished, test } from 'vitest'
import { DEFAULT_KEYBINDINGS } from '../../domain/shortcuts/command-registry'
import { pageKeys } from './page-keys'

test.each([
  ['linux', ['Ctrl+Shift+I', 'Ctrl+R', 'Ctrl+Shift+R', 'Ctrl+F', 'Ctrl+L']],
  ['darwin', []],
])('on %s a browser page takes these letters with Control from its site: %j', (system, taken) => {
  const { platform } = process
  // The property cannot be assigned, only redefined. It takes effect because pageKeys reads the
  // platform at each call.
  Object.defineProperty(process, 'platform', { value: system })
  onTestFinished(() => {
    Object.defineProperty(process, 'platform', { value: platform })
  })
  const strokes = pageKeys(DEFAULT_KEYBINDINGS, false).map(({ stroke }) => stroke)
  expect(strokes.filter(stroke => /^Ctrl.*\+[A-Z]$/.test(stroke))).toEqual(taken)
  expect(strokes).toEqual(expect.arrayContaining(['Meta+R', 'Meta+F', 'Meta+L', 'Ctrl+WheelUp']))
})
