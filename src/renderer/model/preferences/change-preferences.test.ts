import { expect, test, vi } from 'vitest'
import { openPage } from '../../testing/open-page'
import { changePreferences } from './change-preferences'

test('a failed save is told only when the user has changed something', async () => {
  const page = await openPage()
  const read = vi.fn(() => Promise.reject(new Error('The disk is full.')))
  page.quilfen.getAppPreferences = read
  changePreferences({ lastActiveConnectionId: 'far' })
  await new Promise(resolve => setTimeout(resolve))
  expect([read.mock.calls.length, page.toasts]).toEqual([1, []])
  changePreferences({ leftSidebarOpen: false })
  await vi.waitFor(() => expect(page.toasts).toHaveLength(1))
})
