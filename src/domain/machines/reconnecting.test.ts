/*
 * Checks the wait before the next attempt to connect, and which failures are tried again without
 * the user. Both are pure functions of their argument, so the tables need neither a clock nor a
 * connection.
 */
import { expect, test } from 'vitest'
import { isRetryableConnectionError, reconnectDelay } from './reconnecting'
import {
  clientTooOldMessage,
  serviceChangedWhileConnectingMessage,
  serviceUpdateIncompleteMessage,
  serviceVersionRequiredMessage,
  THIS_MAC_LABEL,
} from './version-messages'

// The rows fit a doubling from 1000 ms: 4 attempts give 16,000, and 5 would give 32,000 but stop
// at 30,000. Negative, fractional and NaN counts wait as long as the first.
test.each([
  [0, 1000],
  [-1, 1000],
  [2.5, 1000],
  [Number.NaN, 1000],
  [4, 16_000],
  [5, 30_000],
  [99, 30_000],
])('after %d attempts the next one waits %d ms', (attempts, delay) => {
  expect(reconnectDelay(attempts)).toBe(delay)
})

// Host names such as "artifactory" and "bootstrap.example.org" must not pass for a failed
// installation. A missing reason is retried, but a required service version is not, whichever
// machine it concerns.
test.each([
  [undefined, true],
  ['connect ECONNREFUSED 127.0.0.1:22', true],
  ['SSH host-key verification failed.', true],
  ['No SSH server answers at port 22 of artifactory.', true],
  ['ssh: connect to host bootstrap.example.org port 22: Connection timed out', true],
  ['Release manifest contains no artifacts.', false],
  ['The service artifacts are missing.', false],
  ['Permission denied (publickey).', false],
  ['The remote service identity does not match the saved profile.', false],
  ['macOS Keychain encryption is unavailable.', false],
  ['The jump host ada@gate is not known to this computer yet.', false],
  ['cat: write error: No space left on device', false],
  [clientTooOldMessage(THIS_MAC_LABEL, '0.6.0', '0.5.70'), true],
  [serviceChangedWhileConnectingMessage(THIS_MAC_LABEL, '0.6.0', '0.5.70'), true],
  [serviceUpdateIncompleteMessage(THIS_MAC_LABEL), true],
  [serviceVersionRequiredMessage(THIS_MAC_LABEL, null, '0.5.70'), false],
  [serviceVersionRequiredMessage('box', '0.5.1', '0.5.70'), false],
])('%j is retried without the user: %s', (reason, isRetried) => {
  expect(isRetryableConnectionError(reason)).toBe(isRetried)
})
