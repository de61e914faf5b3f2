import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, constants, openSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { Socket } from 'node:net'
import { constants as system } from 'node:os'
import { join } from 'node:path'
import type { Duplex, Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { findProgram } from '../../../infrastructure/find-program'
import guard from './guard.sh?raw'

/** What runs on in the background keeps the output open, so its end cannot be waited for. */
const QUIET_MS = 250

export interface GuardedProcess {
  /** The program's own end, with all that it has printed by then. A signal n is 128 + n. */
  ended: Promise<number>
  /** Ends the program with everything that it has started, wherever that went. Settles when nothing is left. */
  end(): Promise<void>
}

/**
 * Runs a program under a guard that ends it with everything it has started as soon as this service asks for that or is
 * gone itself. The guard knows these processes by `key`, which they inherit as QUILFEN_STEP_KEY. `scratch` is a folder for
 * its input and output.
 */
export async function startGuarded(
  words: string[],
  folder: string,
  scratch: string,
  environment: Record<string, string>,
  key: string,
  input: string,
  heard: (output: Buffer, stream: 'output' | 'complaint') => void,
): Promise<GuardedProcess> {
  // Node.js alone would give the program sockets, which cannot be opened as /dev/stdin, /dev/stdout and /dev/stderr.
  const [inputPath, ...outputPaths] = ['stdin', 'stdout', 'stderr'].map(name => join(scratch, name))
  await writeFile(inputPath!, input, { mode: 0o600 })
  await promisify(execFile)(await findProgram('mkfifo'), ['-m', '600', ...outputPaths])
  const [stdout, stderr] = outputPaths.map(openForReading) as [Readable, Readable]
  const given = [openSync(inputPath!, 'r'), ...outputPaths.map(path => openSync(path, constants.O_WRONLY))]
  const child = spawn('/bin/sh', ['-c', guard, 'sh', ...words], {
    cwd: folder,
    env: environment,
    stdio: [...given, 'pipe'],
    // A group of its own, which the guard can end without ending the service.
    detached: true,
  })
  for (const descriptor of given) closeSync(descriptor)
  const line = child.stdio[3] as Duplex
  line.on('error', () => {})
  line.write(`${key}\n`)
  const isGuardGone = new Promise<void>(resolve => line.resume().on('close', resolve))

  let heardAt = 0
  const listen = (stream: Readable, name: 'output' | 'complaint') =>
    stream.on('data', (output: Buffer) => {
      heardAt = performance.now()
      heard(output, name)
    })
  listen(stdout, 'output')
  listen(stderr, 'complaint')

  const ended = new Promise<number>((resolve, reject) => {
    const isClosed = Promise.all([once(stdout, 'end'), once(stderr, 'end')])
    child.on('error', reject).on('exit', async (code, signal) => {
      heardAt = performance.now()
      const isQuiet = async () => {
        while (performance.now() - heardAt < QUIET_MS) await sleep(QUIET_MS / 5)
      }
      await Promise.race([isClosed, isQuiet()])
      resolve(code ?? 128 + (system.signals[signal!] ?? 0))
    })
  })
  return {
    ended,
    async end() {
      line.end()
      await isGuardGone
    },
  }
}

/** Without waiting for somebody who writes. */
function openForReading(path: string): Readable {
  const fd = openSync(path, constants.O_RDONLY | constants.O_NONBLOCK)
  return new Socket({ fd, readable: true, writable: false })
}
