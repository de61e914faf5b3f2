import type {
  TerminalCursor,
  TerminalCursorStyle,
  TerminalInputState,
  TerminalMouseEncoding,
  TerminalMouseTracking,
  TerminalScreen,
  TerminalWheelRouting,
} from '../../../domain/terminals/grid'
import { WireWriter } from './wire-writer'

/** What a view shows at one moment, with its parts encoded already: a part that has changed has other bytes. */
export interface Picture {
  columns: number
  rows: number
  /** Rows, each an encoded `TerminalRow`. */
  lines: readonly Buffer[]
  /** Undefined when it is outside the view. */
  cursor: Buffer | undefined
  screen: TerminalScreen
  input: Buffer
  offsetFromBottom: number
  maximumOffsetFromBottom: number
  discardedRows: number
  inputProgress?: InputProgress | undefined
}

/** How far the program has got with one client's input, in bytes of its stream. */
export interface InputProgress {
  streamId: string
  written: number
  /** Whatever the program has answered to so much input is in the picture. */
  evaluated: number
}

/** A picture that a client has been sent, under the number by which changes refer to it. */
export interface DeliveredPicture extends Picture {
  sequence: number
}

export interface PictureOwner {
  paneId: string
  terminalId: string
}

/** The change from one picture to the next, as a `TerminalFrame`. */
export function encodeFrame(owner: PictureOwner, base: DeliveredPicture, next: DeliveredPicture): Buffer {
  writer.text(1, owner.paneId)
  writer.text(2, owner.terminalId)
  writer.number(3, base.sequence)
  writer.number(4, next.sequence)
  writer.number(5, next.columns)
  writer.number(6, next.rows)
  // Clients cannot apply a change of the size and ask for the whole picture then.
  if (hasSameSize(base, next)) {
    next.lines.forEach((line, row) => {
      if (isSame(line, base.lines[row])) return
      const patch = writer.open(7)
      writer.number(1, row)
      writer.message(2, line)
      writer.close(patch)
    })
  }
  if (next.cursor) writer.message(8, next.cursor)
  writer.number(9, NUMBERS[next.screen])
  writer.message(10, next.input)
  writer.number(11, next.offsetFromBottom)
  writer.number(12, next.maximumOffsetFromBottom)
  writer.number(13, next.discardedRows)
  writeInputEcho(14, next)
  return writer.take()
}

/** The whole picture, as a `TerminalSnapshot`. */
export function encodeSnapshot(owner: PictureOwner, picture: DeliveredPicture): Buffer {
  writer.text(1, owner.paneId)
  writer.text(2, owner.terminalId)
  writer.number(3, picture.columns)
  writer.number(4, picture.rows)
  const grid = writer.open(5)
  writer.number(1, picture.columns)
  writer.number(2, picture.rows)
  for (const line of picture.lines) writer.message(3, line)
  if (picture.cursor) writer.message(4, picture.cursor)
  writer.number(5, NUMBERS[picture.screen])
  writer.message(6, picture.input)
  writer.close(grid)
  writer.number(6, picture.sequence)
  writer.number(7, picture.offsetFromBottom)
  writer.number(8, picture.maximumOffsetFromBottom)
  writer.number(9, picture.discardedRows)
  writeInputEcho(10, picture)
  return writer.take()
}

function writeInputEcho(field: number, { inputProgress }: Picture): void {
  if (!inputProgress) return
  const echo = writer.open(field)
  writer.text(1, inputProgress.streamId)
  writer.number(2, inputProgress.written)
  writer.number(3, inputProgress.evaluated)
  writer.close(echo)
}

export function encodeCursor(cursor: TerminalCursor, viewRow: number): Buffer {
  writer.number(1, cursor.column)
  writer.number(2, viewRow)
  writer.number(3, NUMBERS[cursor.style])
  writer.flag(4, cursor.blinking)
  writer.flag(5, cursor.visible)
  writer.flag(6, cursor.pendingWrap)
  return writer.take()
}

export function encodeInputState(input: TerminalInputState): Buffer {
  writer.number(1, NUMBERS[input.wheelRouting])
  writer.number(2, NUMBERS[input.mouseTracking])
  writer.number(3, NUMBERS[input.mouseEncoding])
  writer.flag(4, input.applicationCursor)
  writer.flag(5, input.bracketedPaste)
  writer.flag(6, input.focusReporting)
  return writer.take()
}

export function hasSameSize(one: Picture, other: Picture): boolean {
  return one.columns === other.columns && one.rows === other.rows
}

export function hasSameScreen(one: Picture, other: Picture): boolean {
  return (
    hasSameSize(one, other) &&
    one.screen === other.screen &&
    isSame(one.cursor, other.cursor) &&
    isSame(one.input, other.input) &&
    one.lines.every((line, row) => isSame(line, other.lines[row]))
  )
}

export function hasSameOffsets(one: Picture, other: Picture): boolean {
  return (
    one.offsetFromBottom === other.offsetFromBottom &&
    one.maximumOffsetFromBottom === other.maximumOffsetFromBottom &&
    one.discardedRows === other.discardedRows
  )
}

/** What was only written needs no picture of its own: the program's answer brings one in a moment. */
export function hasSameEvaluation(
  { inputProgress: one }: Picture,
  { inputProgress: other }: Picture,
): boolean {
  return one?.streamId === other?.streamId && one?.evaluated === other?.evaluated
}

function isSame(one: Buffer | undefined, other: Buffer | undefined): boolean {
  return one === other || (one !== undefined && other !== undefined && one.equals(other))
}

const writer = new WireWriter()

/** The schema's numbers for the names. */
const NUMBERS: Record<
  TerminalScreen | TerminalCursorStyle | TerminalWheelRouting | TerminalMouseTracking | TerminalMouseEncoding,
  number
> = {
  TERMINAL_SCREEN_PRIMARY: 1,
  TERMINAL_SCREEN_ALTERNATE: 2,
  TERMINAL_CURSOR_STYLE_BLOCK: 1,
  TERMINAL_CURSOR_STYLE_BAR: 2,
  TERMINAL_CURSOR_STYLE_UNDERLINE: 3,
  TERMINAL_CURSOR_STYLE_HOLLOW_BLOCK: 4,
  TERMINAL_WHEEL_ROUTING_HOST_SCROLL: 1,
  TERMINAL_WHEEL_ROUTING_ALTERNATE_SCROLL: 2,
  TERMINAL_WHEEL_ROUTING_MOUSE_REPORT: 3,
  TERMINAL_MOUSE_TRACKING_NONE: 1,
  TERMINAL_MOUSE_TRACKING_PRESS: 2,
  TERMINAL_MOUSE_TRACKING_PRESS_RELEASE: 3,
  TERMINAL_MOUSE_TRACKING_BUTTON_MOTION: 4,
  TERMINAL_MOUSE_TRACKING_ANY_MOTION: 5,
  TERMINAL_MOUSE_ENCODING_LEGACY: 1,
  TERMINAL_MOUSE_ENCODING_UTF8: 2,
  TERMINAL_MOUSE_ENCODING_SGR: 3,
  TERMINAL_MOUSE_ENCODING_SGR_PIXELS: 4,
}
