/*
 * Subscribes a stubbed renderer to the real store and counts how often a changed preference
 * reaches it.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { AppPreferences } from '../../../../domain/preferences/app-preferences'
import { shell } from '../../../model/state/shell-store'
import type { TerminalRenderer } from '../drawing/terminal-renderer'
import { keepAppearance } from './keep-appearance'

test('a terminal is painted anew for what it looks like, and not for the width of a sidebar', () => {
  vi.stubGlobal('quilfen', { configureTerminalAppearance: async () => {} })
  vi.stubGlobal('document', { documentElement: { lang: 'en' } })
  const host = { style: { setProperty() {} } } as unknown as HTMLElement
  // False means that the metrics stayed the same, so `onMetricsChange` is not called.
  const updateAppearance = vi.fn(() => false)
  const renderer = { updateAppearance } as unknown as TerminalRenderer
  onTestFinished(keepAppearance('pane', host, renderer, { onMetricsChange() {}, onError() {} }))
  const change = (changes: Partial<AppPreferences>) =>
    shell.setState(({ preferences }) => ({ preferences: { ...preferences, ...changes } }))

  change({ leftSidebarWidth: 300 })
  // The one call comes from subscribing, which fires at once. The sidebar's width is not among the
  // values that are compared, so changing it adds none.
  expect(updateAppearance).toHaveBeenCalledTimes(1)
  change({ terminalFontSize: 20 })
  expect(updateAppearance).toHaveBeenCalledTimes(2)
})
