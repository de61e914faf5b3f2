/*
 * Checks that every page name leads somewhere: unknown or wrongly cased tabs fall back to their
 * window's default, and unknown windows to the settings.
 */
import { expect, test } from 'vitest'
import { resolveSettingsPage } from './settings-pages'

test.each([
  ['agents.resume', 'agents', 'resume'],
  ['agents.unknown', 'agents', 'usage'],
  ['settings.terminal.font', 'settings', 'terminal'],
  ['settings.Terminal', 'settings', 'appearance'],
  ['workflows.terminal', 'settings', 'appearance'],
  ['', 'settings', 'appearance'],
])('"%s" leads to %s, %s', (page, window, tab) => {
  expect(resolveSettingsPage(page)).toEqual({ window, tab })
})
