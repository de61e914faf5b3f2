/*
 * Plays short typing sessions against the predictor and checks what it would draw ahead of the
 * terminal. A small driver numbers the typed letters, feeds in the terminal's answers and keeps a
 * clock of its own, so nothing really waits. Each case is a chain of such steps, and its result is
 * read at the time the chain has reached.
 */
import { expect, test } from 'vitest'
import { DEFAULT_CELL_STYLE, textColumns } from '../../../../domain/terminals/cells'
import type { TerminalGrid } from '../../../../domain/terminals/grid'
import type { TextOrigin } from '../input/terminal-text-input'
import { TerminalInputPredictor } from './terminal-input-predictor'

/**
 * With no composition of its own mixed in, the projected text is the prediction alone.
 */
const NOTHING_COMPOSED = { text: '', selectionStart: 0, selectionEnd: 0, formats: [] }

/** A line of 20 columns with its cursor at the end, or where "|" stands. */
function gridOf(line: string, screen = 'PRIMARY'): TerminalGrid {
  // For "$ l|s -la" the cursor stands at column 3 and the rest follows it, as a shell's suggestion
  // does.
  const [before, after = ''] = line.split('|') as [string, string?]
  return {
    columns: 20,
    rows: 1,
    lines: [{ wrapped: false, runs: [{ column: 0, text: before + after, style: DEFAULT_CELL_STYLE }] }],
    cursor: { row: 0, column: textColumns(before), pendingWrap: false },
    screen: `TERMINAL_SCREEN_${screen}`,
    input: {},
  } as unknown as TerminalGrid
}

/** Somebody who types at a slow line, and what the terminal answers. Every letter is one byte here. */
class SlowLine {
  readonly #predictor = new TerminalInputPredictor('own')
  #typed = 0
  #now = 0

  /**
   * The prompt is shown twice because the first grid has nothing to be compared with. Only the
   * second marks the predictor's own echo as seen, without which a foreign echo would not end a
   * prediction.
   */
  constructor(prompt: string) {
    this.answer(prompt, 0)
    this.answer(prompt, 0)
  }

  type(text: string, origin: TextOrigin = 'text'): this {
    // Composed text arrives as one input, while other text is submitted letter by letter.
    for (const letter of origin === 'composition' ? [text] : text) {
      // The running total is the input's sequence, so an answer for 3 letters covers the inputs
      // numbered 1 to 3.
      this.#typed += letter.length
      this.#predictor.submit({ text: letter, sequence: BigInt(this.#typed), origin, typedAt: this.#now })
    }
    return this
  }

  /** The terminal shows a line after it has got so many letters. */
  answer(line: string, written: number, evaluated = written, streamId = 'own', screen?: string): this {
    // Written is how far the input has got to the program, evaluated how far the program has had
    // its time with it. Passing 1 and 2 therefore says that the second letter was due but did not
    // show.
    const echo = { streamId, writtenSequence: String(written), evaluatedSequence: String(evaluated) }
    this.#predictor.observe(gridOf(line, screen), echo)
    return this
  }

  wait(milliseconds: number): this {
    this.#now += milliseconds
    return this
  }

  /** What is drawn ahead, with a "<" for each cell erased before it. */
  get drawnAhead(): string {
    // A composition that is passed through unchanged has no erased cells, hence the default.
    const { text, eraseBefore = 0 } = this.#predictor.project(NOTHING_COMPOSED, this.#now).composition
    return '<'.repeat(eraseBefore) + text
  }
}

/**
 * A function, so that each case starts with a fresh predictor. The "l" appears where it was
 * expected, which confirms the line, and typing goes on from column 3 with sequence 2.
 */
const proven = () => new SlowLine('$ ').type('l').answer('$ l', 1)

/**
 * In the case after Enter, "\r" is input 2 and "pwd" waits as 3 to 5. The answer for 2 starts a
 * new prediction with all three letters, the one for 3 shows the "p" and confirms the line, and
 * "wd" is left. In the wrapping case, 17 letters from column 3 would put the caret at 20, outside
 * the 20 columns, so nothing is predicted.
 */
const cases: [what: string, line: SlowLine, drawnAhead: string][] = [
  ['the first letter of a line is not trusted', new SlowLine('$ ').type('l').wait(100), ''],
  ['later ones are', proven().type('s -a').wait(100), 's -a'],
  ['an echo may still come in time', proven().type('s').wait(29), ''],
  ['letters behind an overdue one are drawn at once', proven().type('s').wait(30).type(' '), 's '],
  ['what the terminal shows is drawn no more', proven().type('s -a').wait(100).answer('$ ls ', 3), '-a'],
  [
    'a suggestion gives way',
    proven().answer('$ l|s -la', 1).type('x').answer('$ lx', 2).type('y').wait(30),
    'y',
  ],
  ['a silent prompt', new SlowLine('Password: ').type('ab').answer('Password: ', 2).type('c').wait(100), ''],
  ['a masked one', new SlowLine('Password: ').type('ab').answer('Password: **', 2).type('c').wait(100), ''],
  ['a program that shows something else', proven().type('s').answer('$ l?', 2).type('x').wait(100), ''],
  ['one that takes its time', proven().type('s').answer('$ l', 1, 2).wait(100), ''],
  ['backspace takes letters back', proven().type('sx\x7f\x7f\x7f').wait(100), '<'],
  ['but none from before', proven().type('\x7f\x7f').wait(100), ''],
  ['after Enter the program comes first', proven().type('s\rpwd').answer('$ ls', 2).wait(100), ''],
  [
    'and then the letters are proven anew',
    proven().type('\rpwd').answer('$ ', 2).answer('$ p', 3).wait(100),
    'wd',
  ],
  ['a text that would wrap', proven().type('x'.repeat(17)).wait(100), ''],
  ['a full-screen program begins', proven().type('s').answer('$ l', 1, 1, 'own', 'ALTERNATE').wait(100), ''],
  ['somebody else types', proven().type('s').answer('$ lx', 1, 1, 'other').wait(100), ''],
  ['what was composed stays', new SlowLine('$ ').type('한', 'composition'), '한'],
  ['until it has had its time', new SlowLine('$ ').type('한', 'composition').answer('$ ', 0, 1), ''],
]

// The sessions have already run when the table was built, so an error thrown in one of them would
// stop the whole file and not a single case.
test.each(cases)('%s', (_what, line, drawnAhead) => {
  expect(line.drawnAhead).toBe(drawnAhead)
})
