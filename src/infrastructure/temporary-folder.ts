import { accessSync, constants } from 'node:fs'
import { tmpdir } from 'node:os'
import { isAbsolute } from 'node:path'

const SYSTEMS = '/tmp'

/** What the system allows for the path of a socket, less what Chromium adds. */
const LONGEST_BYTES = 55

/** The user's own, unless it has gone, takes no files or is too long for the sockets that we and Chromium open there. */
export function temporaryFolder(): string {
  const folder = tmpdir()
  if (!isAbsolute(folder) || Buffer.byteLength(folder) > LONGEST_BYTES) return SYSTEMS
  try {
    accessSync(folder, constants.W_OK | constants.X_OK)
    return folder
  } catch {
    return SYSTEMS
  }
}
