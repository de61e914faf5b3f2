/*
 * Holds the command list against the default keybindings, so a command added to only one of them
 * fails here.
 */
import { expect, test } from 'vitest'
import { DEFAULT_KEYBINDINGS } from '../../../domain/shortcuts/command-registry'
import { appCommandList } from './app-command-list'

test('every command that has a shortcut is listed once, with a text', () => {
  const entries = appCommandList()
  expect(entries.map(({ command }) => command).toSorted()).toEqual(
    Object.keys(DEFAULT_KEYBINDINGS).toSorted(),
  )
  // A missing translation shows as its own key, which starts with `app.`.
  expect(entries.filter(({ label }) => label.startsWith('app.'))).toEqual([])
  expect(entries.find(({ command }) => command === 'agent-9')?.label).toBe('Select agent 9')
})
