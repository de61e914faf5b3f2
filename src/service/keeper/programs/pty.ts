import { existsSync, writeSync } from 'node:fs'
import { constants } from 'node:os'
import type { ReadStream } from 'node:tty'
import * as nodePty from '@lydell/node-pty'
import { giveOwnMemoryGroup } from './memory-group'

export interface PtyCommand {
  /** A shell script that runs first. It gets the words as its arguments, and leaves those that start the program. */
  preparation?: string
  words: readonly string[]
  folder: string
  environment: Record<string, string>
  rows: number
  columns: number
}

export interface PtyListener {
  printed(output: Uint8Array): void
  /** Comes after everything that was printed. */
  exited(exitCode: number): void
}

const MOST_WAITING_INPUT = 4 * 1024 * 1024
const MOST_WAITING_ANSWERS = 16 * 1024
const FIRST_RETRY_MS = 1
const LAST_RETRY_MS = 50

/** A program in a terminal of its own. */
export class Pty {
  private readonly pty: UnixPty
  private waitingInput: Uint8Array[] = []
  private waitingBytes = 0
  /** Counted since the program had last read everything. */
  private answeredBytes = 0

  constructor(command: PtyCommand, listener: PtyListener) {
    const [shell, ...words] = beginWords(command)
    this.pty = nodePty.spawn(shell, words, {
      cwd: '/',
      env: command.environment,
      name: command.environment.TERM,
      rows: command.rows,
      cols: command.columns,
      // Only so does the system erase a letter as a whole that has several bytes.
      encoding: 'utf8',
    }) as unknown as UnixPty
    const { pid, fd, _socket } = this.pty
    giveOwnMemoryGroup(pid, `terminal-${pid}`)
    // What is no text has to come through as well.
    _socket.setEncoding('latin1')
    openTerminals.add(fd)
    this.pty.onData(output => listener.printed(Buffer.from(output, 'latin1')))
    this.pty.onExit(({ exitCode, signal }) => {
      openTerminals.delete(fd)
      listener.exited(signal ? 128 + signal : exitCode)
    })
  }

  get processId(): number {
    return this.pty.pid
  }

  /** Answers false, and takes nothing, when the program has left too much unread. */
  write(input: Uint8Array): boolean {
    if (this.waitingBytes + input.length > MOST_WAITING_INPUT) return false
    this.waitingInput.push(input)
    this.waitingBytes += input.length
    if (this.waitingInput.length === 1) this.passInput(FIRST_RETRY_MS)
    return true
  }

  /** A program that asks on and on without reading gets no more answers, and leaves room for what is typed. */
  answer(answers: Uint8Array): void {
    if (this.waitingBytes === 0) this.answeredBytes = 0
    if (this.answeredBytes >= MOST_WAITING_ANSWERS) return
    this.answeredBytes += answers.length
    this.write(answers)
  }

  resize(columns: number, rows: number): void {
    if (!this.isClosed) this.pty.resize(columns, rows)
  }

  pause(): void {
    this.pty.pause()
  }

  resume(): void {
    this.pty.resume()
  }

  private get isClosed(): boolean {
    return this.pty._socket.destroyed
  }

  /**
   * The module's own `write` waits, with the whole event loop, for a program that does not read. So the bytes go to
   * the descriptor directly, as many as it takes.
   */
  private passInput(retryMs: number): void {
    for (let next = this.waitingInput[0]; next; next = this.waitingInput[0]) {
      if (this.isClosed) {
        this.waitingInput = []
        this.waitingBytes = 0
        return
      }
      const written = writeWhatFits(this.pty.fd, next)
      this.waitingBytes -= written
      if (written === next.length) {
        this.waitingInput.shift()
        continue
      }
      this.waitingInput[0] = next.subarray(written)
      const nextRetryMs = written > 0 ? FIRST_RETRY_MS : Math.min(retryMs * 2, LAST_RETRY_MS)
      setTimeout(() => this.passInput(nextRetryMs), retryMs)
      return
    }
  }
}

/** What the module has on Linux and macOS beside its declared interface. */
interface UnixPty extends nodePty.IPty {
  fd: number
  _socket: ReadStream
}

function writeWhatFits(descriptor: number, input: Uint8Array): number {
  try {
    return writeSync(descriptor, input)
  } catch (error) {
    const { errno } = error as NodeJS.ErrnoException
    if (errno === -constants.errno.EAGAIN) return 0
    // The program is gone, which `onExit` is about to tell.
    if (errno === -constants.errno.EIO) return input.length
    throw error
  }
}

/** Stands among a process's words until its program has begun, and is in its folder. */
export const BEGINNING = 'quilfen-terminal'

const openTerminals = new Set<number>()
/** Control+C is meant for the program that comes. */
const BEGIN = `trap : INT
for fd in $1; do eval "exec $fd>&-"; done
cd "$2" || exit
unset OLDPWD
shift 2
`

/**
 * The new process does itself whatever may have to wait for a disk: all terminals would wait for this one. On Linux it
 * also inherits the descriptors of all other terminals. As long as it ran, their programs would not notice that their
 * terminal has gone. Only the larger shells can close such high numbers.
 */
function beginWords({ preparation = '', words, folder }: PtyCommand): [string, ...string[]] {
  const script = `${BEGIN}${preparation}exec "$@"`
  if (!existsSync('/bin/bash')) return ['/bin/sh', '-c', script, BEGINNING, '', folder, ...words]
  // Started over SSH, it would else read the user's profile first.
  return ['/bin/bash', '--norc', '-pc', script, BEGINNING, [...openTerminals].join(' '), folder, ...words]
}
