import type { Terminal } from '@xterm/headless'

/**
 * What this folder, and nothing else, knows of @xterm/headless 6.0.0 beyond its public interface, which tells neither
 * all modes nor which rows have changed, and makes an object for every cell that is read.
 */
export interface Internals {
  _inputHandler: {
    /** Parses at once, as long as no handler answers with a promise. */
    parse(output: Uint8Array): void
    eraseInDisplay(numbers: SequenceNumbers, respectProtect: boolean): boolean
    eraseInLine(numbers: SequenceNumbers, respectProtect: boolean): boolean
    setScrollRegion(numbers: SequenceNumbers): boolean
    restoreCursor(): boolean
    setHyperlink(text: string): boolean
    /** Answers how many numbers behind the one at `position` belong to the colour. */
    _extractColor(numbers: SequenceNumbers, position: number, attributes: unknown): number
    /** The rows of the screen that the last call of `parse` has touched. */
    _dirtyRowTracker: { start: number; end: number }
    _parser: {
      registerCsiHandler(
        id: { prefix?: string; final: string },
        handle: (numbers: SequenceNumbers) => boolean,
      ): void
    }
  }
  buffers: { active: ScreenBuffer; normal: ScreenBuffer }
  _bufferService: {
    /** Makes room at the bottom of the scrolled region. */
    scroll(attributes: unknown, isWrapped?: boolean): void
  }
  coreService: {
    isCursorHidden: boolean
    triggerDataEvent(answer: string): void
    /** The cursor's are undefined until a program chooses them. */
    decPrivateModes: {
      origin: boolean
      sendFocus: boolean
      cursorStyle?: 'block' | 'bar' | 'underline'
      cursorBlink?: boolean
    }
  }
  optionsService: { rawOptions: { scrollback: number } }
  coreMouseService: { activeProtocol: string; activeEncoding: 'DEFAULT' | 'SGR' | 'SGR_PIXELS' }
  _oscLinkService: {
    registerLink(link: { uri: string }): number
    addLineToLink(): void
  }
}

export interface SequenceNumbers {
  /** Longer than the sequence's own. */
  params: Int32Array
  length: number
  /** What follows a number behind colons. */
  hasSubParams(position: number): boolean
  getSubParams(position: number): Int32Array | null
}

/** The lines of the screen, during a resize with some of the scrollback above them, which end at `ybase`. */
export interface ScreenBuffer {
  x: number
  y: number
  savedX: number
  /** Counted from the first line. */
  savedY: number
  ybase: number
  ydisp: number
  scrollTop: number
  lines: {
    length: number
    /** Beyond the last line it begins again with the first. */
    get(row: number): Line | undefined
    maxLength: number
    splice(start: number, deleted: number, ...inserted: Line[]): void
    trimStart(count: number): void
  }
}

export interface Line {
  length: number
  /** The row continues the one above. */
  isWrapped: boolean
  /**
   * Three numbers for each cell. The first has the code point in its low 21 bits, then one bit for a text in
   * `_combined` instead, then the width. The others are colours and attributes.
   */
  _data: Uint32Array
  _combined: Record<number, string>
  /** For cells whose third number has the bit `hasExtended`. */
  _extendedAttrs: Record<number, { _ext: number; _urlId: number } | undefined>
  addCodepointToCell(column: number, code: number, width: number): void
  translateToString(trimRight: boolean): string
}

export const CODE_POINT = 0x1fffff
export const IS_COMBINED = 0x200000
export const WIDTH_SHIFT = 22
/** The first number of an empty cell. */
export const NULL_CELL = 1 << WIDTH_SHIFT

/** How a colour is given: 0 is the default colour. */
export const COLOR_MODE = 0x3000000
export const COLOR_IS_RGB = 0x3000000

export const FOREGROUND_BITS = {
  inverse: 0x4000000,
  bold: 0x8000000,
  underline: 0x10000000,
  invisible: 0x40000000,
  strikethrough: 0x80000000,
}

export const BACKGROUND_BITS = {
  italic: 0x4000000,
  faint: 0x8000000,
  hasExtended: 0x10000000,
  overline: 0x40000000,
}

/** In the extended attributes; the low bits hold the colour of the underline. */
export const UNDERLINE_STYLE_SHIFT = 26

export function internalsOf(terminal: Terminal): Internals {
  return (terminal as unknown as { _core: Internals })._core
}
