import type { Terminal } from '@xterm/headless'
import { graphemes, isWideCodePoint, isWideGrapheme, standsAlone } from '../../../domain/terminals/cells'
import { type Internals, IS_COMBINED, type Line, WIDTH_SHIFT } from './internals'

/** A cell would take any number of combining marks, until there is no memory left. */
const LONGEST_GRAPHEME = 32
const MOST_REMEMBERED = 50_000

/** A grapheme as far as it has been printed. */
interface Grapheme {
  text: string
  columns: 1 | 2
  /** What becomes of it with one more code point: null when that begins the next grapheme. */
  grown: Map<number, Grapheme | null>
}

/** Puts each grapheme into one cell or two, by the rule that clients count with. */
export function keepGraphemesInCells(terminal: Terminal, internals: Internals): void {
  let firstCode = 0
  let wasAlone = true
  /** Undefined as long as the first code point is all. */
  let grapheme: Grapheme | undefined
  terminal.unicode.register({
    version: 'graphemes',
    wcwidth: code => (isWideCodePoint(code) ? 2 : 1),
    /**
     * The emulator asks for every character that is printed. It wants the width times two, plus one for a character
     * that joins the one before, whose answer it gives: 0 when something else has come between them.
     */
    charProperties(code, preceding) {
      const isAlone = standsAlone(code)
      const grown = !(isAlone && wasAlone) && preceding > 1 && grow(grapheme ?? graphemeOf(firstCode), code)
      if (grown) {
        joined = grown
        grapheme = grown
        wasAlone = false
        return (grown.columns << 1) | 1
      }
      if (isInvisible(code)) {
        joined = undefined
        return preceding | 1
      }
      firstCode = code
      wasAlone = isAlone
      grapheme = undefined
      return isWideCodePoint(code) ? 4 : 2
    },
  })
  terminal.unicode.activeVersion = 'graphemes'
  const lines: Line = Object.getPrototypeOf(internals.buffers.active.lines.get(0))
  lines.addCodepointToCell = joinCell
}

/** The segmenter takes a hundred times as long as all else that a character costs, so its answers are kept. */
function grow(grapheme: Grapheme, code: number): Grapheme | null {
  let grown = grapheme.grown.get(code)
  if (grown !== undefined) return grown
  const text = grapheme.text + String.fromCodePoint(code)
  if (graphemes(text).length > 1) grown = null
  else if (text.length > LONGEST_GRAPHEME) grown = grapheme
  else grown = { text, columns: isWideGrapheme(text) ? 2 : 1, grown: new Map() }
  grapheme.grown.set(code, grown)
  remembered += 1
  return grown
}

const beginnings = new Map<number, Grapheme>()
let remembered = 0

function graphemeOf(code: number): Grapheme {
  if (remembered > MOST_REMEMBERED) {
    beginnings.clear()
    remembered = 0
  }
  let grapheme = beginnings.get(code)
  if (!grapheme) {
    grapheme = { text: String.fromCodePoint(code), columns: isWideCodePoint(code) ? 2 : 1, grown: new Map() }
    beginnings.set(code, grapheme)
  }
  return grapheme
}

/** Zero-width spaces and marks of direction are graphemes of their own, but programs count no cell for them. */
function isInvisible(code: number): boolean {
  if (code < 0x200b || code > 0x206f) return code === 0x61c || code === 0xfeff
  return code <= 0x200f || (code >= 0x202a && code <= 0x202e) || code >= 0x2060
}

/** What the cell holds that the character being printed joins. Undefined leaves the character out. */
let joined: Grapheme | undefined

/** Takes the place of the emulator's own way to join, which makes a new text for every cell and knows no limit. */
function joinCell(this: Line, column: number): void {
  if (!joined) return
  this._combined[column] = joined.text
  this._data[column * 3] = IS_COMBINED | (joined.columns << WIDTH_SHIFT)
}
