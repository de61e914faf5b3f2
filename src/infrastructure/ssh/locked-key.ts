import type { ConnectionProfile } from '../../domain/machines/connection-profile'
import { shellArgument } from '../../domain/terminals/shell-argument'
import { finishOpenSSH, startOpenSSH } from './openssh-process'
import type { SSHOverride } from './ssh-options'
import { destinationOf, identityFilesFor } from './ssh-route'

const LIMIT_MS = 5000

/** Adds to what ssh has said that only a passphrase kept a key from logging in, of which ssh says nothing. */
export async function explainRefusal(
  errors: string,
  profile: ConnectionProfile,
  override: SSHOverride,
): Promise<string> {
  const { identityReference: chosen, identityAgent, askpass } = override
  if (identityAgent || askpass || !errors.includes('Permission denied (')) return errors
  const files = chosen ? [chosen] : await identityFilesFor(destinationOf(profile, override)).catch(() => [])
  const held = await finishOpenSSH(startOpenSSH('ssh-add', ['-l']), LIMIT_MS)
  const areLocked = await Promise.all(files.map(file => isLocked(file, held.output)))
  const locked = files.find((_, index) => areLocked[index])
  return locked
    ? `${errors}\nThe SSH key is locked. This unlocks it: ssh-add ${shellArgument(locked)}`
    : errors
}

/** Whether the file needs a passphrase, and its key is none of those that the user's agent holds. */
async function isLocked(file: string, held: string): Promise<boolean> {
  const [opened, shown] = await Promise.all([
    finishOpenSSH(startOpenSSH('ssh-keygen', ['-y', '-P', '', '-f', file]), LIMIT_MS),
    finishOpenSSH(startOpenSSH('ssh-keygen', ['-l', '-f', file]), LIMIT_MS),
  ])
  const [fingerprint] = /SHA256:\S+/.exec(shown.output) ?? []
  if (!fingerprint || !opened.errors.includes('incorrect passphrase')) return false
  return !held.includes(fingerprint)
}
