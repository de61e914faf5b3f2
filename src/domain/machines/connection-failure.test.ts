/*
 * Checks which cause is named for the message of a failed connection. Messages with words of
 * several causes show that the order of the checks matters. Those about versions come from their
 * own builders, so a new wording is tested here, too.
 */
import { expect, test } from 'vitest'
import { connectionFailureCause } from './connection-failure'
import {
  clientTooOldMessage,
  serviceNotInstalledMessage,
  serviceVersionRequiredMessage,
} from './version-messages'

// "Permission denied" means the login only with " (" after it; the failed mkdir lacks that and is
// named by "bootstrap". "host-key" with a hyphen does not match "host key", so that message ends
// as "offline".
test.each([
  [null, 'notConnected'],
  ['', 'notConnected'],
  ['The network is offline.', 'offline'],
  ['SSH host-key verification failed.', 'offline'],
  ['SSH host-key fingerprint mismatch.', 'hostKey'],
  ['The remote service identity does not match the saved profile.', 'otherService'],
  ['mina@build-01: Permission denied (publickey).', 'authentication'],
  ['mina@build-01: Permission denied (publickey).\nThe SSH key is locked.', 'lockedKey'],
  ['The credential failed the authentication.', 'authentication'],
  ['Credential is still syncing or unavailable on this Mac.', 'credential'],
  ['macOS Keychain encryption is unavailable.', 'credential'],
  ['Service protocol mismatch.', 'serviceUpdate'],
  ["mkdir: cannot create directory '~/.cache/quilfen-bootstrap': Permission denied", 'install'],
  ['cat: write error: No space left on device', 'install'],
  ['The bootstrap ended with: Service protocol mismatch.', 'install'],
  [serviceNotInstalledMessage('build-01', 'The disk is read-only'), 'install'],
  [serviceVersionRequiredMessage('build-01', null, '2'), 'notInstalled'],
  [serviceVersionRequiredMessage('build-01', '1', '2'), 'serviceUpdate'],
  [clientTooOldMessage('build-01', '3', '2'), 'appUpdate'],
])('"%s" is named %s', (reason, cause) => {
  expect(connectionFailureCause(reason)).toBe(cause)
})
