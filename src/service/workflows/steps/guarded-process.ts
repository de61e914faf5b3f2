import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { constants } from 'node:os'
import type { Duplex, Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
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
 * gone itself. The guard knows these processes by `key`, which they inherit as QUILFEN_STEP_KEY.
 */
export function startGuarded(
  words: string[],
  folder: string,
  environment: Record<string, string>,
  key: string,
  input: string,
  heard: (output: Buffer, stream: 'output' | 'complaint') => void,
): GuardedProcess {
  const child: ChildProcess = spawn('/bin/sh', ['-c', guard, 'sh', ...words], {
    cwd: folder,
    env: environment,
    stdio: ['pipe', 'pipe', 'pipe', 'pipe'],
    // A group of its own, which the guard can end without ending the service.
    detached: true,
  })
  const [stdin, stdout, stderr, line] = child.stdio as unknown as [Duplex, Readable, Readable, Duplex]
  for (const stream of [stdin, line]) stream.on('error', () => {})
  stdin.end(input)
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
      resolve(code ?? 128 + (constants.signals[signal!] ?? 0))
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
