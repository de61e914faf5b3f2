/** The whole view of one pane. Offsets, counters and sequences are decimal texts. */
export interface TerminalSnapshot {
  paneId: string
  terminalId: string
  columns: number
  rows: number
  grid: TerminalGrid
  outputSequence: string
  offsetFromBottom: string
  maximumOffsetFromBottom: string
  /** Rows that have left the scrollback since the terminal started: with the offsets it names a row for good. */
  discardedRows: string
  inputEcho?: TerminalInputEcho
}

/** A change of one pane's view from `baseOutputSequence` to `outputSequence`. */
export interface TerminalFrame {
  paneId: string
  terminalId: string
  baseOutputSequence: string
  outputSequence: string
  columns: number
  rows: number
  rowPatches: TerminalRowPatch[]
  cursor?: TerminalCursor
  screen: TerminalScreen
  input: TerminalInputState
  offsetFromBottom: string
  maximumOffsetFromBottom: string
  discardedRows: string
  inputEcho?: TerminalInputEcho
}

export interface TerminalRowPatch {
  row: number
  line: TerminalRow
}

export interface TerminalGrid {
  columns: number
  rows: number
  lines: TerminalRow[]
  cursor?: TerminalCursor
  screen: TerminalScreen
  input: TerminalInputState
}

export interface TerminalRow {
  /** The row goes on in the next one. */
  wrapped: boolean
  runs: TerminalRun[]
}

/** A stretch of cells with one style and one link. */
export interface TerminalRun {
  column: number
  text: string
  hyperlink?: string
  style: TerminalStyle
}

export interface TerminalStyle {
  foreground: number
  background: number
  foregroundDefault: boolean
  backgroundDefault: boolean
  flags: number
  underline: number
  /** Absent: the underline takes the foreground's colour. */
  underlineColor?: number
}

export interface TerminalCursor {
  column: number
  row: number
  style: TerminalCursorStyle
  blinking: boolean
  visible: boolean
  /** The next character wraps to the next row. */
  pendingWrap: boolean
}

export interface TerminalInputState {
  wheelRouting: TerminalWheelRouting
  mouseTracking: TerminalMouseTracking
  mouseEncoding: TerminalMouseEncoding
  applicationCursor: boolean
  bracketedPaste: boolean
  focusReporting: boolean
}

/** How far the bytes of one input stream have been written to the terminal and evaluated by it. */
export interface TerminalInputEcho {
  streamId: string
  writtenSequence: string
  evaluatedSequence: string
}

export type TerminalScreen = 'TERMINAL_SCREEN_PRIMARY' | 'TERMINAL_SCREEN_ALTERNATE'

export type TerminalCursorStyle =
  | 'TERMINAL_CURSOR_STYLE_BLOCK'
  | 'TERMINAL_CURSOR_STYLE_BAR'
  | 'TERMINAL_CURSOR_STYLE_UNDERLINE'
  | 'TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK'

export type TerminalWheelRouting =
  | 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL'
  | 'TERMINAL_WHEEL_ROUTING_ALTERNATE_SCROLL'
  | 'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT'

export type TerminalMouseTracking =
  | 'TERMINAL_MOUSE_TRACKING_NONE'
  | 'TERMINAL_MOUSE_TRACKING_PRESS'
  | 'TERMINAL_MOUSE_TRACKING_PRESS_RELEASE'
  | 'TERMINAL_MOUSE_TRACKING_BUTTON_MOTION'
  | 'TERMINAL_MOUSE_TRACKING_ANY_MOTION'

export type TerminalMouseEncoding =
  | 'TERMINAL_MOUSE_ENCODING_LEGACY'
  | 'TERMINAL_MOUSE_ENCODING_UTF8'
  | 'TERMINAL_MOUSE_ENCODING_SGR'
  | 'TERMINAL_MOUSE_ENCODING_SGR_PIXELS'
