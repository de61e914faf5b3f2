/*
 * Checks how error descriptions are brought to one form and sorted into kinds.
 */
import { expect, test } from 'vitest'
import { describeBrowserLoadError } from './browser-load-error'

// Spaces and hyphens become underscores, but the colons of "net::" fit no identifier, so that even
// a known error ends as ERR_FAILED.
test.each([
  ['ERR_CONNECTION_REFUSED', 'connectionRefused', 'ERR_CONNECTION_REFUSED'],
  [' err-timed out ', 'timedOut', 'ERR_TIMED_OUT'],
  ['ERR_CERT_DATE_INVALID', 'insecure', 'ERR_CERT_DATE_INVALID'],
  ['ERR_CONNECTION_RESET', 'failed', 'ERR_CONNECTION_RESET'],
  ['net::ERR_TIMED_OUT', 'failed', 'ERR_FAILED'],
])('"%s" is %s', (description, kind, technicalCode) => {
  expect(describeBrowserLoadError(description)).toEqual({ kind, technicalCode })
})
