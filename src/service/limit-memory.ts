import { type ChildProcess, execFile } from 'node:child_process'
import { findProgram } from '../infrastructure/find-program'

/** Several times what the largest diff takes. */
const MOST_MEMORY_BYTES = 1024 ** 3
/** Most programs have ended by then, and are spared another one. */
const UNLIMITED_MS = 500

/**
 * For a program that reads what may be anybody's. A repository can have Git read without end, such as by a link to /dev/zero
 * in place of a note, and grep keeps a whole line. Where memory runs out, the system ends other programs, too.
 */
export function limitMemory(program: ChildProcess): void {
  // Only Linux has this program. Without it, the time limit remains.
  const limit = async () => {
    const limiter = await findProgram('prlimit')
    execFile(limiter, [`--pid=${program.pid}`, `--data=${MOST_MEMORY_BYTES}`], () => {})
  }
  const longRun = setTimeout(limit, UNLIMITED_MS)
  program.once('exit', () => clearTimeout(longRun))
}
