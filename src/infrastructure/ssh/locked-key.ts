import { shellArgument } from '../../domain/terminals/shell-argument'
import { finishOpenSSH, startOpenSSH } from './openssh-process'
import type { SSHOverride } from './ssh-options'

const LIMIT_MS = 5000

/** Adds to what ssh has said that only a passphrase kept the chosen key from logging in, of which ssh says nothing. */
export async function explainRefusal(
  errors: string,
  { identityReference: file, identityAgent, askpass }: SSHOverride,
): Promise<string> {
  const isByFile = file && !identityAgent && !askpass
  if (!isByFile || !errors.includes('Permission denied (') || !(await isLocked(file))) return errors
  return `${errors}\nThe SSH key is locked. This unlocks it: ssh-add ${shellArgument(file)}`
}

/** Whether the file needs a passphrase, and the user's agent doesn't hold its key. */
async function isLocked(file: string): Promise<boolean> {
  const [opened, shown, held] = await Promise.all([
    finishOpenSSH(startOpenSSH('ssh-keygen', ['-y', '-P', '', '-f', file]), LIMIT_MS),
    finishOpenSSH(startOpenSSH('ssh-keygen', ['-l', '-f', file]), LIMIT_MS),
    finishOpenSSH(startOpenSSH('ssh-add', ['-l']), LIMIT_MS),
  ])
  const [fingerprint] = /SHA256:\S+/.exec(shown.output) ?? []
  if (!fingerprint || !opened.errors.includes('incorrect passphrase')) return false
  return !held.output.includes(fingerprint)
}
