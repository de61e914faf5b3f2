import { mkdirSync, mkdtempSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { temporaryFolder } from '../temporary-folder'

/** macOS allows 103 bytes, Linux 107. */
const LONGEST_SOCKET_PATH_BYTES = 100

/** Makes the private folder of a socket and gives the socket's path: the wanted one, unless that is too long. */
export function prepareSocketPath(wanted: string): string {
  if (Buffer.byteLength(wanted) > LONGEST_SOCKET_PATH_BYTES) {
    return join(mkdtempSync(join(temporaryFolder(), 'quillfen-')), basename(wanted))
  }
  mkdirSync(dirname(wanted), { recursive: true, mode: 0o700 })
  return wanted
}
