import type { TerminalAppearance } from '../domain/terminals/terminal-requests'

/**
 * The service's end of the link to the session keeper. The keeper owns every pty with its screen and scrollback;
 * the service names terminals by ids that it chose itself. Calls take effect in their order.
 */
export interface KeeperLink {
  /** What the keeper held when the link was made: terminals outlive the service. */
  readonly held: readonly HeldTerminal[]
  /** Settles when the shell runs. Rejects with the reason when it cannot start. */
  open(terminal: NewTerminal): Promise<void>
  /** Settles when the bytes are in the pty's queue. Rejects with `INPUT_FULL` and writes nothing when it is full. */
  input(terminalId: string, data: Uint8Array, marker?: { streamId: string; sequence: string }): Promise<void>
  /** Settles when the ptys have their new sizes. Vanished terminals are skipped. */
  resize(sizes: readonly { terminalId: string; rows: number; columns: number }[]): Promise<void>
  configureAppearance(terminalId: string, appearance: TerminalAppearance): Promise<void>
  setScrollback(lines: number): Promise<void>
  /** SIGHUP to the terminal's processes, SIGKILL after 5 s. The terminal is forgotten at once. */
  end(terminalId: string): Promise<void>
  /** Settles with an encoded `TerminalSnapshot`. Opening an open view answers the picture last delivered. */
  openView(viewId: string, terminalId: string): Promise<Uint8Array>
  scrollView(viewId: string, deltaRows: string): Promise<Uint8Array>
  closeView(viewId: string): void
  /** The view's frame has gone out: the next may follow, with everything that changed since. */
  ready(viewId: string): void
  /** The last `rows` lines as plain text. */
  text(terminalId: string, rows: number): Promise<string>
  /** Exits and finished commands are kept by the keeper until they are acknowledged. */
  acknowledge(eventId: string): void
  onEvent(listener: (event: KeeperEvent) => void): () => void
  onClosed(listener: () => void): () => void
  close(): void
}

export interface NewTerminal {
  paneId: string
  terminalId: string
  program: string
  arguments: string[]
  folder: string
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
}

export type KeeperEvent =
  /** An encoded `TerminalFrame`, passed on to the client without decoding. */
  | { kind: 'frame'; viewId: string; frame: Uint8Array }
  | { kind: 'exited'; eventId: string; terminalId: string; exitCode: number }
  | { kind: 'commandFinished'; eventId: string; terminalId: string; command: string; durationMs: number }
  | { kind: 'title'; terminalId: string; title: string }
  | { kind: 'folder'; terminalId: string; folder: string }
  | { kind: 'foregroundProgram'; terminalId: string; appKind: string; isShell: boolean }
  | { kind: 'bell'; terminalId: string }
