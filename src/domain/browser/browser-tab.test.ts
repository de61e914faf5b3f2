/*
 * Checks that a tab's view shortens an overlong title from the front.
 */
import { expect, test } from 'vitest'
import { newBrowserSession } from './browser-session'
import { browserTabView } from './browser-tab'

test('of a title without end, only the end of a host is shown', () => {
  const record = newBrowserSession({ id: 't', url: '', title: `${'x'.repeat(100_000)}.example.org` })
  // Of 260 characters, `.example.org` takes 12.
  expect(browserTabView(record, 's').title).toMatch(/^x{248}\.example\.org$/)
})
