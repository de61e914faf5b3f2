import type { ProgramStatus } from '../domain/agents/program-status'
import type { InputMarker, TerminalAppearance } from '../domain/terminals/terminal-requests'

/**
 * The service's end of the link to the session keeper. The keeper owns every pty with its screen and scrollback;
 * the service names terminals by ids that it chose itself. Calls take effect in their order. They reject with a
 * `Failure` that can go to the client as it is.
 */
export interface KeeperLink {
  /** Names the keeper's process and its program, whose build must stay installed as long as the keeper runs. */
  readonly keeper: RunningKeeper
  /** What the keeper held when the link was made: terminals outlive the service. */
  readonly held: readonly HeldTerminal[]
  /**
   * Settles when the terminal is there. Its program may still wait for a disk, and only the screen tells when it cannot
   * start.
   */
  open(terminal: NewTerminal): Promise<void>
  /**
   * Settles when the bytes are in the pty's queue. Rejects with `INPUT_FULL` and writes nothing when it is full.
   * The views' pictures tell how far the program has got with marked input.
   */
  input(terminalId: string, data: Uint8Array, marker?: InputMarker): Promise<void>
  /** Settles when the ptys have their new sizes. Vanished terminals are skipped. */
  resize(sizes: readonly { terminalId: string; rows: number; columns: number }[]): Promise<void>
  configureAppearance(terminalId: string, appearance: TerminalAppearance): Promise<void>
  setScrollback(lines: number): Promise<void>
  /**
   * Whether a program other than the shell has the foreground, asked of the system now: closing needs this, since
   * `foregroundProgram` follows a moment later and `appKind` is "shell" for most programs without an icon.
   */
  runsProgram(terminalId: string): Promise<boolean>
  /** The same, or whether one runs in the background or was suspended. Keepers of earlier builds know less of these. */
  holdsProgram(terminalId: string): Promise<boolean>
  /**
   * SIGHUP to the shell and the program in the foreground, SIGKILL after 5 s. The terminal is forgotten at once.
   * An unknown terminal has ended already.
   */
  end(terminalId: string): Promise<void>
  /** Settles with an encoded `TerminalSnapshot`. Opening an open view answers the picture last delivered. */
  openView(viewId: string, terminalId: string): Promise<Uint8Array>
  scrollView(viewId: string, deltaRows: string): Promise<Uint8Array>
  closeView(viewId: string): void
  /** The view's frame has gone out: the next may follow, with everything that changed since. */
  ready(viewId: string): void
  /** The last `rows` lines as plain text. */
  text(terminalId: string, rows: number): Promise<string>
  /** Whether the key is the one that the terminal's programs were given. */
  hasPaneKey(terminalId: string, key: string): Promise<boolean>
  /** Keeps a text with the terminal, for the next service. Keepers of earlier builds forget it. */
  keepNote(terminalId: string, note: string): void
  /** Exits and finished commands are kept by the keeper until they are acknowledged. */
  acknowledge(eventId: string): void
  /** The keeper ends as soon as it holds no terminal: another build is installed. `onClosed` tells when. */
  endWhenEmpty(): void
  /** Ends every terminal, then the keeper. Settles when its process is about to exit. */
  terminate(): Promise<void>
  /** The first listener also gets, a moment later, what came before it. */
  onEvent(listener: (event: KeeperEvent) => void): () => void
  onClosed(listener: () => void): () => void
  /** Ends the link and its views. The keeper and its terminals go on. */
  close(): void
}

export interface RunningKeeper {
  processId: number
  /** The absolute path of the module that runs. */
  program: string
}

export interface NewTerminal {
  paneId: string
  terminalId: string
  program: string
  /** Without arguments the program is a shell and starts as a login shell. */
  arguments: string[]
  folder: string
  /** What the program inherits. The keeper adds what belongs to the terminal, such as TERM and the pane's variables. */
  environment: Record<string, string>
  rows: number
  columns: number
  scrollbackLines: number
  appearance?: TerminalAppearance
}

export interface HeldTerminal {
  paneId: string
  terminalId: string
  rows: number
  columns: number
  title: string
  folder: string
  /** The foreground program by the names that the tab icons know, "shell" for the shell itself. */
  appKind: string
  exitCode?: number
  /** While an agent runs. */
  programStatus?: ProgramStatus | null
  /** Empty unless a service has had one kept. */
  note: string
}

export interface FinishedCommand {
  command: string
  durationMs: number
  /** Keepers of earlier builds do not tell it. */
  exitCode?: number
}

export type KeeperEvent =
  /** An encoded `TerminalFrame`, passed on to the client without decoding. */
  | { kind: 'frame'; viewId: string; frame: Uint8Array }
  | { kind: 'exited'; eventId: string; terminalId: string; exitCode: number }
  | { kind: 'commandStarted'; terminalId: string }
  /** Also after a line that has run nothing. Keepers of earlier builds do not tell it. */
  | { kind: 'prompted'; terminalId: string }
  | ({ kind: 'commandFinished'; eventId: string; terminalId: string } & FinishedCommand)
  | { kind: 'title'; terminalId: string; title: string }
  | { kind: 'folder'; terminalId: string; folder: string }
  | { kind: 'foregroundProgram'; terminalId: string; appKind: string }
  /** Without a status when the agent has ended. */
  | { kind: 'programStatus'; terminalId: string; status?: ProgramStatus | null }
  | { kind: 'bell'; terminalId: string }
