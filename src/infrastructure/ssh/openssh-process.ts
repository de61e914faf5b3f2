import { type ChildProcess, type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { atExit } from '../at-exit'

const OUTPUT_LIMIT_BYTES = 256 * 1024
const PIECE_BYTES = 64 * 1024
const LONGEST_ENDING_MS = 1000

type OpenSSHProgram = 'ssh' | 'ssh-add' | 'ssh-keygen' | 'ssh-keyscan'

/** Starts a program of the system's OpenSSH, which ends with this process at the latest. */
export function startOpenSSH(
  program: OpenSSHProgram,
  words: readonly string[],
  env: NodeJS.ProcessEnv = process.env,
): ChildProcessWithoutNullStreams {
  return start([`/usr/bin/${program}`, ...words], env)
}

/** Starts an ssh that would run on after the end of its input. Its errors stand in its output, in their place. */
export function startLastingSSH(
  words: readonly string[],
  env: NodeJS.ProcessEnv,
): ChildProcessWithoutNullStreams {
  return start(endingWithInput(['/bin/sh', '-c', 'exec /usr/bin/ssh "$@" 2>&1', 'sh', ...words]), env)
}

/**
 * The command as one that ends with its input. Whatever a started program has as its input ends with this process,
 * even when that is killed.
 * @param folder what is removed then
 */
export function endingWithInput(command: readonly string[], folder = ''): [program: string, ...string[]] {
  return ['/bin/sh', '-c', ENDING_WITH_INPUT, folder, ...command]
}

const ENDING_WITH_INPUT = `exec 3<&0
{ read -r _ <&3; rm -rf "$0"; kill 0; } >/dev/null 2>&1 &
exec "$@" </dev/null`

function start(
  [program, ...words]: readonly [program: string, ...string[]],
  env: NodeJS.ProcessEnv,
): ChildProcessWithoutNullStreams {
  // Detached, it cannot ask its questions in the terminal from which the application was started.
  const child = spawn(program, words, { env, detached: true })
  child.once(
    'close',
    atExit(() => endOpenSSH(child)),
  )
  // When it does not take its input, its own words and status say why.
  child.stdin.on('error', () => {})
  return child
}

/** Ends it together with its helpers, such as the ssh that leads to a jump host. */
export function endOpenSSH(child: ChildProcess, signal: NodeJS.Signals = 'SIGTERM'): void {
  const isRunning = child.pid !== undefined && child.exitCode === null && child.signalCode === null
  if (!isRunning) return
  try {
    process.kill(-child.pid!, signal)
  } catch {
    // It has just ended.
  }
}

interface OpenSSHRun {
  /** The exit status; null after a signal. A program that goes beyond a limit is killed. */
  ending: number | null | 'timedOut' | 'tooMuchOutput'
  output: string
  /** Trimmed. */
  errors: string
}

/**
 * Waits for the end of a started program. Fails only when it could not be started.
 * @param limitMs counts from the last part of the input that it has taken
 * @param lastWords say that it is done. Its output may stay open: a profile can leave programs behind that hold it.
 */
export function finishOpenSSH(
  child: ChildProcessWithoutNullStreams,
  limitMs: number,
  input: string | Uint8Array = '',
  lastWords?: string,
): Promise<OpenSSHRun> {
  const output: Buffer[] = []
  let outputBytes = 0
  const errors = keepErrors(child, OUTPUT_LIMIT_BYTES)
  let timer: NodeJS.Timeout
  return new Promise<OpenSSHRun>((resolve, reject) => {
    const end = (ending: OpenSSHRun['ending']) => {
      endOpenSSH(child, 'SIGKILL')
      resolve({ ending, output: Buffer.concat(output).toString(), errors: errors.take() })
    }
    timer = setTimeout(end, limitMs, 'timedOut')
    const send = (bytes: Uint8Array): void => {
      if (bytes.length === 0) {
        child.stdin.end()
        return
      }
      child.stdin.write(bytes.subarray(0, PIECE_BYTES), error => {
        timer.refresh()
        if (!error) send(bytes.subarray(PIECE_BYTES))
      })
    }
    child.stdout.on('data', (chunk: Buffer) => {
      outputBytes += chunk.length
      if (outputBytes > OUTPUT_LIMIT_BYTES) return end('tooMuchOutput')
      output.push(chunk)
      if (lastWords && Buffer.concat(output).includes(lastWords)) {
        clearTimeout(timer)
        timer = setTimeout(end, LONGEST_ENDING_MS, null)
      }
    })
    child.on('error', reject)
    child.on('close', end)
    send(typeof input === 'string' ? Buffer.from(input) : input)
  }).finally(() => clearTimeout(timer))
}

/** Holds the beginning of what a program says on its error output, until that is taken. */
export function keepErrors(child: ChildProcessWithoutNullStreams, limitBytes: number): { take(): string } {
  let kept = Buffer.alloc(0)
  child.stderr.on('data', (chunk: Buffer) => {
    if (kept.length < limitBytes) kept = Buffer.concat([kept, chunk]).subarray(0, limitBytes)
  })
  return {
    take() {
      const text = kept.toString().trim()
      kept = Buffer.alloc(0)
      return text
    },
  }
}
