/*
 * Runs a program on a pty and keeps its emulated screen. Output goes from the pty into a backlog,
 * which hands it on for parsing in turns shared with other terminals; `changed` then brings the
 * marked input, both watches and the open views up to date. Input goes to the pty directly, and
 * replies to the program's questions follow the piece of output that asked. After the program
 * exits, the terminal stays in an intermediate phase until the backlog is empty, and only then
 * tells its listener. `end` stops all of this from whichever phase it is in.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto'
import type { ProgramStatus } from '../../../domain/agents/program-status'
import type { InputMarker, TerminalAppearance } from '../../../domain/terminals/terminal-requests'
import type { HeldTerminal, NewTerminal } from '../../keeper-link'
import { entityNotFound } from '../../requests/failure'
import { answerAppearance } from '../emulator/appearance-answers'
import { Emulator } from '../emulator/emulator'
import { hearStatusReports } from '../emulator/status-reports'
import { EncodedScreen } from '../pictures/encoded-screen'
import type { InputProgress } from '../pictures/picture'
import { View, type ViewedTerminal } from '../pictures/view'
import { exists, findForegroundId, hasJob, hasSuspendedProgram } from '../programs/foreground-process'
import { hangUp } from '../programs/hang-up'
import { startLoginShell } from '../programs/login-shell'
import { paneEnvironment } from '../programs/pane-environment'
import { Pty } from '../programs/pty'
import { hearShellMarks } from '../programs/shell-marks'
import { AgentWatch } from './agent-watch'
import { MarkedInput } from './marked-input'
import { OutputBacklog } from './output-backlog'
import type { OutputTurns } from './output-turns'
import { StatusWatch, type TerminalStatus } from './terminal-status'

export interface TerminalListener {
  statusChanged(changes: Partial<TerminalStatus>): void
  /** Undefined when the agent has ended. */
  programStatusChanged(status: ProgramStatus | undefined): void
  rang(): void
  commandStarted(): void
  prompted(): void
  commandFinished(command: string, durationMs: number, exitCode: number): void
  /** Its last screen can still be seen. */
  exited(exitCode: number): void
}

const BELL_EVERY_MS = 1000

/** A program with its screen and scrollback, whether anybody looks or not. */
export class Terminal implements ViewedTerminal {
  readonly paneId: string
  readonly terminalId: string
  readonly emulator: Emulator
  readonly screen: EncodedScreen
  /**
   * Counts what the emulator was given to parse, not what has arrived. The difference is still in
   * the backlog.
   */
  outputBytes = 0
  /** What the service wants to know of the terminal after it has restarted. */
  note = ''
  private readonly isLoginShell: boolean
  private readonly pty: Pty
  private readonly backlog: OutputBacklog
  private readonly watch: StatusWatch
  private readonly agent: AgentWatch
  /**
   * The program gets it through its environment, and the listener for shell marks gets the same
   * one.
   */
  private readonly paneKey = randomBytes(16).toString('hex')
  private readonly views = new Set<View>()
  private readonly markedInput = new MarkedInput(() => this.changed())
  private appearance: TerminalAppearance | undefined
  /**
   * In 'exiting' the program has gone but its output may still wait to be parsed. Nothing leads
   * out of 'ended'.
   */
  private phase: 'running' | 'exiting' | 'exited' | 'ended' = 'running'
  private exitCode = 0
  /** The process groups behind the shell, by its last prompt. Not every shell tells them, as after `exec zsh`. */
  private jobs: number[] | undefined
  /** To the questions in the piece of output that is being parsed. */
  private answers = ''
  private rangAt = Number.NEGATIVE_INFINITY
  /**
   * Microseconds since 1970, so that a terminal made later starts above the numbers of an earlier
   * one, as long as the clock is not set back and fewer than 1000 are taken per millisecond. That
   * is about 1.7e15, well below the largest safe integer of 9.0e15.
   */
  private sequence = Date.now() * 1000

  constructor(
    request: NewTerminal,
    shellFiles: string,
    private readonly turns: OutputTurns,
    private readonly listener: TerminalListener,
  ) {
    const { paneId, terminalId, program, folder, rows, columns } = request
    this.paneId = paneId
    this.terminalId = terminalId
    this.isLoginShell = request.arguments.length === 0
    const environment = paneEnvironment(request.environment, paneId, this.paneKey)
    const start = this.isLoginShell
      ? startLoginShell(program, environment, shellFiles)
      : { words: [program, ...request.arguments] }
    this.pty = new Pty(
      { ...start, folder, environment, rows, columns },
      { printed: output => this.hear(output), exited: exitCode => this.exit(exitCode) },
    )
    this.backlog = new OutputBacklog(
      turns,
      this.pty,
      output => this.parse(output),
      () => this.changed(),
    )
    // The last callback uses `agent`, which is assigned further down. That works because the watch
    // looks from a timer, never during construction.
    this.watch = new StatusWatch(
      this.pty.processId,
      folder,
      changes => listener.statusChanged(changes),
      (foreground, lookedAt) => this.agent.see(foreground, lookedAt),
    )
    // Replies from several sources gather in one string, so they keep the order in which they were
    // given and go out together once the piece is parsed.
    const answer = (text: string) => {
      this.answers += text
    }
    this.emulator = new Emulator(columns, rows, request.scrollbackLines, {
      answered: answer,
      rang: () => this.ring(),
      titled: title => {
        this.watch.setTitle(title)
        // Has to follow `setTitle`, since the agent gets the title without direction marks and cut
        // to its longest length.
        this.agent.setTitle(this.watch.ownTitle)
      },
    })
    this.agent = new AgentWatch(this.pty.processId, this.emulator, {
      changed: status => listener.programStatusChanged(status),
      unsure: () => this.watch.hurry(),
    })
    hearStatusReports(this.emulator, answer, report => this.agent.report(report))
    answerAppearance(this.emulator, () => this.appearance, answer)
    hearShellMarks(this.emulator, this.paneKey, {
      folderChanged: path => this.watch.setFolder(path),
      prompted: jobs => {
        this.jobs = jobs
        listener.prompted()
      },
      commandStarted: () => {
        // The list from the last prompt is out of date once a command runs. Without it,
        // `holdsProgram` asks the system.
        this.jobs = undefined
        listener.commandStarted()
      },
      commandFinished: (command, durationMs, exitCode) => {
        this.agent.notePrompt()
        listener.commandFinished(command, durationMs, exitCode)
      },
    })
    this.screen = new EncodedScreen(this.emulator)
    // Comes last because `configure` calls `changed`, which needs the watches and the emulator.
    if (request.appearance) this.configure(request.appearance)
  }

  get held(): HeldTerminal {
    const { paneId, terminalId, emulator, watch, phase, exitCode, note } = this
    const { rows, columns } = emulator
    // While output still waits after the exit, the code is left out, just as for a running
    // program.
    const exited = phase === 'exited' ? { exitCode } : {}
    const { status: programStatus } = this.agent
    return { paneId, terminalId, rows, columns, ...watch.status, programStatus, note, ...exited }
  }

  get inputProgress(): InputProgress | undefined {
    return this.markedInput.progress
  }

  /** Answers false, and takes nothing, when the program has left too much unread. */
  input(data: Uint8Array, marker?: InputMarker): boolean {
    if (this.phase !== 'running') throw entityNotFound()
    this.watch.noteActivity()
    // The backlog is what takes turns, so it is named here in place of the terminal. The echo of
    // this input is then parsed first.
    this.turns.noteInput(this.backlog)
    const isTaken = this.pty.write(data)
    // A marker for refused input would wait for an echo of something the program never got.
    if (isTaken && marker) this.markedInput.written(marker)
    return isTaken
  }

  resize(columns: number, rows: number): void {
    const { emulator } = this
    if (columns === emulator.columns && rows === emulator.rows) return
    this.pty.resize(columns, rows)
    // Views without a top row need no correction. The others count rows from the very first, while
    // the emulator counts from the oldest it still holds: with 1000 rows discarded, top row 1200
    // is passed as 200. A row that is already gone becomes 0.
    const scrolled = [...this.views].filter(({ topRow }) => topRow !== undefined)
    const topRows = scrolled.map(({ topRow }) => Math.max(topRow! - emulator.discardedRows, 0))
    const moved = emulator.resize(columns, rows, topRows)
    // `discardedRows` is read again, since it may differ after the resize. If it is still 1000 and
    // row 200 has moved to 250, the view continues at 1250.
    for (const [index, view] of scrolled.entries()) view.topRow = emulator.discardedRows + moved[index]!
    this.changed()
  }

  configure(appearance: TerminalAppearance): void {
    this.appearance = appearance
    this.emulator.setDefaultCursorStyle(appearance.defaultCursorStyle)
    this.changed()
  }

  setScrollback(lines: number): void {
    this.emulator.setScrollback(lines)
    this.changed()
  }

  /** Whether something other than the shell has the foreground. */
  async runsProgram(): Promise<boolean> {
    if (this.phase !== 'running') return false
    // A program started with arguments is itself what runs, so there is no shell to tell it from.
    if (!this.isLoginShell) return true
    const foreground = await findForegroundId(this.pty.processId)
    return foreground !== undefined && foreground !== this.pty.processId
  }

  /** Whether more than the shell would end with the terminal, also what runs in the background or was suspended. */
  async holdsProgram(): Promise<boolean> {
    if (await this.runsProgram()) return true
    if (this.phase !== 'running') return false
    // Without a list from the shell, the processes themselves have to be searched.
    if (!this.jobs) return hasJob(this.pty.processId)
    // A negative number stands for a whole process group, as it does for `kill`. Jobs may have
    // ended since the prompt, so each is looked up again.
    return this.jobs.some(group => exists(-group)) || hasSuspendedProgram(this.pty.processId)
  }

  hasPaneKey(key: string): boolean {
    const [given, own] = [Buffer.from(key), Buffer.from(this.paneKey)]
    // `timingSafeEqual` throws when the lengths differ, so they are compared first.
    return given.length === own.length && timingSafeEqual(given, own)
  }

  openView(send: (frame: Buffer) => void): View {
    const view = new View(this, send)
    this.views.add(view)
    return view
  }

  closeView(view: View): void {
    view.close()
    this.views.delete(view)
  }

  text(rows: number): string {
    return this.emulator.lastLines(rows).join('\n')
  }

  nextSequence(): number {
    this.sequence += 1
    return this.sequence
  }

  /** Settles when the program has ended. */
  async end(): Promise<void> {
    // Has to be read before the phase changes. A program that has exited by itself needs no
    // hang-up, and its process id may be in use again.
    const wasRunning = this.phase === 'running'
    // Set before anything is closed, so that late output, changes and the exit caused by the
    // hang-up are ignored.
    this.phase = 'ended'
    this.watch.close()
    this.agent.close()
    for (const view of this.views) view.close()
    this.views.clear()
    this.emulator.close()
    if (wasRunning) await hangUp(this.pty.processId)
  }

  private hear(output: Uint8Array): void {
    this.backlog.add(output)
    // Parsed and waiting bytes together are all that has arrived: 5000 parsed and 300 waiting give
    // 5300. The piece has to be in the backlog first, or it would be missing from the sum.
    this.markedInput.heard(this.outputBytes + this.backlog.pendingBytes)
  }

  private parse(output: Uint8Array): void {
    // The backlog may still hand over output after the emulator was closed.
    if (this.phase === 'ended') return
    this.outputBytes += output.length
    this.emulator.parse(output)
    if (this.answers === '') return
    this.pty.answer(Buffer.from(this.answers))
    this.answers = ''
  }

  private changed(): void {
    if (this.phase === 'ended') return
    this.markedInput.shown(this.outputBytes)
    this.watch.noteActivity()
    this.agent.noteOutput()
    for (const view of this.views) view.changed()
    // With nothing waiting, this is reached straight from `exit`. Otherwise a later call gets
    // here, when the last output has been parsed, so the listener hears of the exit after the
    // final screen is complete.
    if (this.phase === 'exiting' && this.backlog.pendingBytes === 0) {
      this.phase = 'exited'
      this.agent.close()
      this.listener.exited(this.exitCode)
    }
  }

  private exit(exitCode: number): void {
    // An exit that follows `end` is not told to the listener.
    if (this.phase !== 'running') return
    this.phase = 'exiting'
    this.exitCode = exitCode
    this.changed()
  }

  /**
   * Passes on one bell a second at most. Of bells at 0, 400 and 1000 ms, the first and the last
   * are told; a dropped one does not lengthen the wait.
   */
  private ring(): void {
    const now = performance.now()
    if (now < this.rangAt + BELL_EVERY_MS) return
    this.rangAt = now
    this.listener.rang()
  }
}
