const RECONNECT_DELAYS_MS = [1000, 2000, 4000, 8000, 16_000, 30_000]

/** How long to wait before the next attempt, after so many automatic ones since the last success. */
export function reconnectDelay(attempts: number): number {
  const index = Number.isInteger(attempts) && attempts > 0 ? attempts : 0
  return RECONNECT_DELAYS_MS[Math.min(index, RECONNECT_DELAYS_MS.length - 1)]!
}

/** Whether trying again may help by itself. The other failures wait for the user. */
export function isRetryableConnectionError(reason: string | null | undefined): boolean {
  const words = (reason ?? '').toLowerCase()
  const needsVersion = words.includes('version') && words.includes('required')
  return !needsVersion && !NON_RETRYABLE_FAILURE.test(words)
}

const NON_RETRYABLE_FAILURE_PHRASES = [
  'permission denied',
  'authentication',
  'fingerprint mismatch',
  'host key',
  'service identity does not match',
  'protocol mismatch',
  'manifest',
  'artifact',
  'bootstrap',
  'could not be installed',
  'no space left',
  // Each attempt would make the desktop ask again for what the user has just refused: a password, or trust in a host.
  'macos keychain',
  'jump host',
]

/** The name of a server, such as "artifactory" or "bootstrap.example.org", is none of these words. */
const NON_RETRYABLE_FAILURE = new RegExp(
  `(?<![\\w.-])(?:${NON_RETRYABLE_FAILURE_PHRASES.join('|')})s?(?![\\w-]|\\.\\w)`,
)
