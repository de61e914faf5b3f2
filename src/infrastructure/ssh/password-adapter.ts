import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { nodeProgram } from '../node-program'
import type { PasswordAdapter } from './ssh-options'

/**
 * The ssh that leads to a jump host inherits the adapter, and so do questions about host keys. The jump host may even
 * have the same names as the target, so the asking ssh must also be one that the application has started itself.
 */
const ASKPASS_SCRIPT = `#!/bin/sh
set -eu
case "$1" in
  "$QUILFEN_CREDENTIAL_LOGIN's password: " | "($QUILFEN_CREDENTIAL_LOGIN) "*[Pp]assw*) ;;
  *) exit 1 ;;
esac
starter=$(sed -n 's/^PPid://p' "/proc/$PPID/status" 2>/dev/null || ps -o ppid= -p "$PPID")
[ $starter = "$QUILFEN_CREDENTIAL_CLIENT" ]
[ -n "$QUILFEN_CREDENTIAL_WORD" ]
[ -S "$QUILFEN_CREDENTIAL_BROKER" ]
exec "$QUILFEN_NODE" -e '
  const { QUILFEN_CREDENTIAL_BROKER, QUILFEN_CREDENTIAL_WORD } = process.env
  require("net").connect(QUILFEN_CREDENTIAL_BROKER).end(QUILFEN_CREDENTIAL_WORD).pipe(process.stdout)'
`

/**
 * Lets ssh fetch the password of one login, such as "ada@example.org", from the broker. `lendWord` is called for each
 * ssh that is started.
 */
export function preparePasswordAdapter(
  folder: string,
  login: string,
  brokerSocket: string,
  lendWord: () => string,
): PasswordAdapter {
  const path = join(folder, 'keychain-askpass.sh')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  // Another login may be running it just now.
  writeFileSync(`${path}.new`, ASKPASS_SCRIPT, { mode: 0o700 })
  renameSync(`${path}.new`, path)
  return {
    path,
    environment: () => ({
      QUILFEN_CREDENTIAL_WORD: lendWord(),
      QUILFEN_CREDENTIAL_BROKER: brokerSocket,
      QUILFEN_CREDENTIAL_LOGIN: login,
      QUILFEN_CREDENTIAL_CLIENT: String(process.pid),
      QUILFEN_NODE: nodeProgram(),
    }),
  }
}
