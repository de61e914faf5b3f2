/*
 * Turns known-hosts text into keys with a fingerprint and a display name, and puts such keys in
 * order of preference. A key's type stays beside its name, since ssh is later given signature
 * algorithms derived from types, while ranking goes by names.
 */
import { createHash } from 'node:crypto'
import type { HostKeyFingerprint } from '../../domain/machines/connection-profile'

/** One line of a known-hosts file. */
export interface HostKey extends HostKeyFingerprint {
  line: string
  /** Such as "ssh-ed25519". */
  type: string
}

/** The most trusted first. */
const PREFERRED_ALGORITHMS = ['ED25519', 'ECDSA', 'RSA']

export function parseHostKeys(text: string): HostKey[] {
  return text.split('\n').flatMap(untrimmed => {
    const line = untrimmed.trim()
    // Comments, blank lines and lines with a leading marker field don't match and are dropped.
    const [, type, key] = /^[^#\s]\S*\s+((?:ssh|ecdsa|sk)-\S*)\s+([A-Za-z0-9+/]+=*)(?:\s|$)/.exec(line) ?? []
    if (!type || !key) return []
    const digest = createHash('sha256').update(Buffer.from(key, 'base64')).digest('base64')
    // Without its padding the digest has the form that OpenSSH prints.
    return { line, type, fingerprint: `SHA256:${digest.replace(/=+$/, '')}`, algorithm: algorithmName(type) }
  })
}

/** Each key once, the best first. */
export function rankFingerprints(keys: readonly HostKey[]): HostKeyFingerprint[] {
  const distinct = new Map(
    keys.map(({ fingerprint, algorithm }) => [fingerprint, { fingerprint, algorithm }]),
  )
  return [...distinct.values()].sort((one, other) => rank(one) - rank(other))
}

/** An RSA key counts only with signatures of SHA-2. */
export function hostKeyAlgorithmsFor(types: readonly string[]): string[] {
  return [...new Set(types.flatMap(type => (type === 'ssh-rsa' ? ['rsa-sha2-512', 'rsa-sha2-256'] : type)))]
}

/** As ssh-keygen calls it. */
function algorithmName(type: string): string {
  const [, securityKey, family = type] = /^(sk-)?(?:ssh-)?([^-@]+)/.exec(type) ?? []
  return `${family === 'dss' ? 'DSA' : family.toUpperCase()}${securityKey ? '-SK' : ''}`
}

function rank({ algorithm }: HostKeyFingerprint): number {
  const index = PREFERRED_ALGORITHMS.indexOf(algorithm.replace('ECDSA-SK', 'ECDSA'))
  // An unlisted name such as "DSA" gets 3, behind RSA at 2.
  return index < 0 ? PREFERRED_ALGORITHMS.length : index
}
