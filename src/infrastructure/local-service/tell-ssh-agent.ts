import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { promisify } from 'node:util'

const LONGEST_CALL_MS = 1000

/**
 * Makes the SSH agent of the desktop known to systemd, from which the service's terminals get it. Large desktops do that
 * themselves, small ones and window managers do not. One that came along with an SSH login goes with it, and stays out.
 */
export async function tellSSHAgent(): Promise<void> {
  const { SSH_AUTH_SOCK, SSH_CONNECTION } = process.env
  if (process.platform !== 'linux' || !SSH_AUTH_SOCK || SSH_CONNECTION || !existsSync(SSH_AUTH_SOCK)) return
  const words = ['--user', 'import-environment', 'SSH_AUTH_SOCK']
  // Where no systemd runs, the service has the environment of whoever started it.
  await promisify(execFile)('systemctl', words, { timeout: LONGEST_CALL_MS }).catch(() => {})
}
