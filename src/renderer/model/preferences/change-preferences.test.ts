/*
 * Drives the preference changes through an opened page whose save rejects, then checks the toasts
 * and what the shell still shows.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../testing/open-page'
import { shell } from '../state/shell-store'
import { changePreferences, changePreferencesOrRestore } from './change-preferences'

test('a failed save is told only when the user has changed something', async () => {
  const page = await openPage()
  const save = vi.fn(() => Promise.reject(new Error('The disk is full.')))
  page.quilfen.setAppPreferences = save
  changePreferences({ lastActiveConnectionId: 'far' })
  // Lets the rejected save settle first. Otherwise the empty toast list would prove nothing.
  await new Promise(resolve => setTimeout(resolve))
  expect([save.mock.calls.length, page.toasts]).toEqual([1, []])
  changePreferences({ leftSidebarOpen: false })
  await vi.waitFor(() => expect(page.toasts).toHaveLength(1))
})

test('a control goes back when what it shows cannot be stored, and the rest stays', async () => {
  const page = await openPage()
  page.quilfen.setAppPreferences = () => Promise.reject(new Error('The disk is full.'))
  changePreferences({ leftSidebarWidth: 200 })
  changePreferencesOrRestore({ quickAskAgent: 'pi' })
  // The value from before the first change wins: 'pi' is not kept as the former one, so the
  // failure leads back to 'claude-code'.
  changePreferencesOrRestore({ quickAskAgent: 'codex' })
  expect(shell.getState().preferences.quickAskAgent).toBe('codex')
  await vi.waitFor(() => expect(page.toasts).toHaveLength(1))
  expect(shell.getState().preferences).toMatchObject({ quickAskAgent: 'claude-code', leftSidebarWidth: 200 })
})
