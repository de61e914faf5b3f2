/** The bits of `TerminalStyle.flags`. */
export const STYLE_FLAGS = {
  bold: 1,
  italic: 2,
  faint: 4,
  strikethrough: 16,
  overline: 32,
  /** Foreground and background are swapped when the cell is drawn. */
  inverse: 64,
  invisible: 128,
} as const
