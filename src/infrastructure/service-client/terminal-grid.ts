/*
 * Turns decoded terminal records into the domain's snapshots and frames. Both entry points send
 * their rows through terminalGridRowValue and their cursor, screen and input state through modes,
 * so a snapshot and a later frame follow the same rules. A missing grid, row or style throws,
 * while missing input state and unknown names fall back to defaults. Nothing is kept between
 * calls.
 */
import type {
  TerminalCursor,
  TerminalCursorStyle,
  TerminalFrame,
  TerminalGrid,
  TerminalInputEcho,
  TerminalInputState,
  TerminalMouseEncoding,
  TerminalMouseTracking,
  TerminalRow,
  TerminalScreen,
  TerminalSnapshot,
  TerminalStyle,
  TerminalWheelRouting,
} from '../../domain/terminals/grid'
import { isTerminalSize } from '../../domain/terminals/terminal-size'

/**
 * Terminal records as the schema decodes them: complete but for null where the service left a record out, and with
 * names of enumerations that this client may not know.
 */
export interface DecodedTerminalSnapshot extends Omit<TerminalSnapshot, 'grid' | 'inputEcho'> {
  grid: DecodedGrid | null
  inputEcho: TerminalInputEcho | null
}

export interface DecodedTerminalFrame
  extends Omit<TerminalFrame, 'rowPatches' | 'inputEcho' | keyof DecodedModes>,
    DecodedModes {
  rowPatches: { row: number; line: DecodedRow | null }[]
  inputEcho: TerminalInputEcho | null
}

interface DecodedGrid extends DecodedModes {
  columns: number
  lines: DecodedRow[]
}

interface DecodedModes {
  cursor: WithNames<TerminalCursor, 'style'> | null
  screen: string
  input: WithNames<TerminalInputState, 'wheelRouting' | 'mouseTracking' | 'mouseEncoding'> | null
}

/**
 * Widens the named fields to plain strings, so the compiler demands that they pass through a
 * nameOf function before they count as domain values.
 */
type WithNames<Value, Name extends keyof Value> = Omit<Value, Name> & Record<Name, string>

interface DecodedRow {
  wrapped: boolean
  runs: { column: number; text: string; hyperlink: string; style: TerminalStyle | null }[]
}

/** What services keep of the marks that a letter can have without end. */
const LONGEST_CELL = 32

/**
 * A null inputEcho spreads to nothing, so the result then lacks the key instead of holding null.
 */
export function mapTerminalSnapshot({ grid, inputEcho, ...view }: DecodedTerminalSnapshot): TerminalSnapshot {
  if (grid === null) throw new Error('Service returned an invalid terminal grid.')
  return { ...view, grid: terminalGridValue(grid), ...(inputEcho && { inputEcho }) }
}

export function mapTerminalFrame(frame: DecodedTerminalFrame): TerminalFrame {
  const { rowPatches, cursor, screen, input, inputEcho, ...view } = frame
  // The modes are taken out of view first, so their undecided names cannot slip through with the
  // spread. Patches are cut to the frame's own columns.
  return {
    ...view,
    rowPatches: rowPatches.map(({ row, line }) => ({ row, line: terminalGridRowValue(line, frame.columns) })),
    ...modes({ cursor, screen, input }),
    ...(inputEcho && { inputEcho }),
  }
}

function terminalGridValue({ columns, lines, ...rest }: DecodedGrid): TerminalGrid {
  // The lines that came decide the number of rows. A service that claims 4000000000 rows but sends
  // two lines gets a grid of 2.
  const rows = lines.length
  // Must come before the rows are mapped, because columns sets how many runs and how much text a
  // row may keep.
  if (!isTerminalSize({ rows, columns })) throw new Error('Service returned an invalid terminal grid.')
  return { columns, rows, lines: lines.map(line => terminalGridRowValue(line, columns)), ...modes(rest) }
}

/** With no more text than finds room: pages look through all of it at each change. */
function terminalGridRowValue(row: DecodedRow | null, columns: number): TerminalRow {
  if (row === null) throw new Error('Service returned an invalid terminal row.')
  // Shared by the whole row and used up from left to right: 80 columns give 80 * 32 = 2560 UTF-16
  // units. If the first run has 9999, it is cut to 2560 and later runs stay in the list with empty
  // text.
  let room = columns * LONGEST_CELL
  // A row keeps at most as many runs as it has columns; the rest are dropped before their style is
  // looked at.
  const runs = row.runs.slice(0, columns).map(({ column, hyperlink, style, ...run }) => {
    if (style === null) throw new Error('Service returned an invalid terminal cell run.')
    const text = run.text.slice(0, room)
    room -= text.length
    return hyperlink === '' ? { column, text, style } : { column, text, hyperlink, style }
  })
  return { wrapped: row.wrapped, runs }
}

/**
 * A null cursor leaves the key out, whereas null input still gives a full record with the first
 * names and false for the three switches.
 */
function modes({ cursor, screen, input }: DecodedModes): Pick<TerminalGrid, 'cursor' | 'screen' | 'input'> {
  return {
    ...(cursor && { cursor: { ...cursor, style: terminalCursorStyleValue(cursor.style) } }),
    screen: terminalScreenValue(screen),
    input: {
      wheelRouting: terminalWheelRoutingValue(input?.wheelRouting),
      mouseTracking: terminalMouseTrackingValue(input?.mouseTracking),
      mouseEncoding: terminalMouseEncodingValue(input?.mouseEncoding),
      applicationCursor: input?.applicationCursor ?? false,
      bracketedPaste: input?.bracketedPaste ?? false,
      focusReporting: input?.focusReporting ?? false,
    },
  }
}

/**
 * These constants are filled while the module loads. That works although nameOf stands below them,
 * since function declarations are hoisted.
 */
const terminalScreenValue = nameOf<TerminalScreen>('TERMINAL_SCREEN_PRIMARY', 'TERMINAL_SCREEN_ALTERNATE')

const terminalCursorStyleValue = nameOf<TerminalCursorStyle>(
  'TERMINAL_CURSOR_STYLE_BLOCK',
  'TERMINAL_CURSOR_STYLE_BAR',
  'TERMINAL_CURSOR_STYLE_UNDERLINE',
  'TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK',
)

const terminalWheelRoutingValue = nameOf<TerminalWheelRouting>(
  'TERMINAL_WHEEL_ROUTING_HOST_SCROLL',
  'TERMINAL_WHEEL_ROUTING_ALTERNATE_SCROLL',
  'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT',
)

const terminalMouseTrackingValue = nameOf<TerminalMouseTracking>(
  'TERMINAL_MOUSE_TRACKING_NONE',
  'TERMINAL_MOUSE_TRACKING_PRESS',
  'TERMINAL_MOUSE_TRACKING_PRESS_RELEASE',
  'TERMINAL_MOUSE_TRACKING_BUTTON_MOTION',
  'TERMINAL_MOUSE_TRACKING_ANY_MOTION',
)

const terminalMouseEncodingValue = nameOf<TerminalMouseEncoding>(
  'TERMINAL_MOUSE_ENCODING_LEGACY',
  'TERMINAL_MOUSE_ENCODING_UTF8',
  'TERMINAL_MOUSE_ENCODING_SGR',
  'TERMINAL_MOUSE_ENCODING_SGR_PIXELS',
)

/** The first name stands for every name that this client does not know. */
function nameOf<Name extends string>(...names: [Name, ...Name[]]): (value: string | undefined) => Name {
  // Undefined matches no name either, so input that was left out also ends at names[0]. Reordering
  // a list therefore changes its default.
  return value => names.find(name => name === value) ?? names[0]
}
