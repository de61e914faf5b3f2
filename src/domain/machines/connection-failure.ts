export type ConnectionFailureCause =
  | 'notConnected'
  | 'lockedKey'
  | 'authentication'
  | 'hostKey'
  | 'otherService'
  | 'install'
  | 'appUpdate'
  | 'notInstalled'
  | 'serviceUpdate'
  | 'credential'
  | 'offline'

/**
 * What probably lies behind a failure, by the words of its message. Many messages hold words of several causes, so
 * the first one counts. `isRetryableConnectionError` looks for words, too: check a new message against both.
 */
export function connectionFailureCause(reason: string | null): ConnectionFailureCause {
  const words = (reason ?? '').toLowerCase()
  const names = (...phrases: string[]) => phrases.some(phrase => words.includes(phrase))

  if (!words) return 'notConnected'
  if (names('ssh key is locked')) return 'lockedKey'
  if (names('permission denied (', 'authentication')) return 'authentication'
  if (names('fingerprint mismatch', 'host key')) return 'hostKey'
  if (names('service identity does not match')) return 'otherService'
  if (names('manifest', 'artifact', 'bootstrap', 'could not be installed', 'no space left')) return 'install'
  if (names('update quillfen terminal')) return 'appUpdate'
  if (names('service is not installed')) return 'notInstalled'
  if (names('protocol mismatch') || (names('version') && names('required'))) return 'serviceUpdate'
  if (names('syncing', 'credential', 'macos keychain')) return 'credential'
  return 'offline'
}
