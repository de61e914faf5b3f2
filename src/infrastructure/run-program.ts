import { spawn } from 'node:child_process'
import { once } from 'node:events'

interface EndedProgram {
  /** Null after a signal. */
  status: number | null
  /** What it wrote to both its streams, in the order of arrival. */
  output: string
}

/** Runs a program without standard input. Beyond `maximumBytes` its output is dropped, or the program killed. */
export async function runProgram(
  path: string,
  words: readonly string[],
  maximumBytes: number,
  beyond: 'drop' | 'kill',
): Promise<EndedProgram> {
  const child = spawn(path, words, { stdio: ['ignore', 'pipe', 'pipe'] })
  const kept: Buffer[] = []
  let receivedBytes = 0
  const keep = (chunk: Buffer) => {
    kept.push(chunk.subarray(0, Math.max(0, maximumBytes - receivedBytes)))
    receivedBytes += chunk.length
    if (receivedBytes > maximumBytes && beyond === 'kill') child.kill('SIGKILL')
  }
  child.stdout.on('data', keep)
  child.stderr.on('data', keep)
  const [status] = (await once(child, 'close')) as [number | null]
  // The signal may have come too late for a program that was already done.
  const wasKilled = beyond === 'kill' && receivedBytes > maximumBytes
  return { status: wasKilled ? null : status, output: Buffer.concat(kept).toString().trim() }
}
