/*
 * Compares the keys that a server offers now with the profile's fingerprints, and writes the
 * matches to a known-hosts file that belongs to one lease. The override of that lease names the
 * file and the matching algorithms; its holder must dispose of it to remove the file.
 */
import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type ConnectionProfile, validateProfile } from '../../domain/machines/connection-profile'
import type { LocalConnectionOverride } from '../../domain/machines/local-connection-override'
import { atExit } from '../at-exit'
import { hostKeyAlgorithmsFor } from './host-key-lines'
import { findPinnedKeys } from './scan-host-keys'
import type { SSHLease } from './ssh-options'
import { destinationOf } from './ssh-route'

/** Makes ssh trust those of the server's present keys that the profile has pinned, and no other. */
export async function createPinnedHostKeyLease(
  profile: ConnectionProfile,
  override: LocalConnectionOverride,
  folder: string,
): Promise<SSHLease> {
  validateProfile(profile)
  const keys = await findPinnedKeys(destinationOf(profile, override), profile.hostKeyFingerprints)
  if (keys.length === 0) throw new Error('SSH host-key fingerprint mismatch.')

  const knownHostsFile = join(folder, `known-hosts-${profile.connectionId}-${randomUUID()}`)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // The random name and "wx" keep leases apart: an existing file makes this fail instead of being
  // overwritten.
  writeFileSync(knownHostsFile, keys.map(({ line }) => `${line}\n`).join(''), { flag: 'wx', mode: 0o600 })
  // Limited to the types found, ssh won't negotiate a key that the file lacks.
  const hostKeyAlgorithms = hostKeyAlgorithmsFor(keys.map(({ type }) => type))
  return {
    override: { ...override, knownHostsFile, hostKeyAlgorithms },
    dispose: atExit(() => rmSync(knownHostsFile, { force: true })),
  }
}
