/*
 * Checks that a client which starts from a snapshot and applies the frames after it ends with the
 * rows that the emulator holds. Random output, sizes and scrolling run against a stage under fake
 * time, then single rules of the view are tested, and last real programs run in a real terminal.
 * What is expected is encoded afresh from the emulator, past the view and its encoded screen, so a
 * row wrongly taken for unchanged shows up as a difference. Both sides pass through the same
 * decoding and mapping as they would in a client.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import fc from 'fast-check'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { mapTerminalFrame, mapTerminalSnapshot } from '../../infrastructure/service-client/terminal-grid'
import {
  decodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'
import { Emulator } from './emulator/emulator'
import { encodeRow } from './pictures/encode-row'
import { EncodedScreen } from './pictures/encoded-screen'
import { View, type ViewedTerminal } from './pictures/view'
import { OutputTurns } from './terminals/output-turns'
import { Terminal } from './terminals/terminal'

// Real programs take their time when other tests run beside them.
vi.setConfig({ testTimeout: 30_000 })

const schema = resolveProtocolSchemaPath()
const snapshotType = loadWireType(schema, 'TerminalSnapshot')
const frameType = loadWireType(schema, 'TerminalFrame')
const rowType = loadWireType(schema, 'TerminalRow')
const readSnapshot = (bytes: Uint8Array) =>
  mapTerminalSnapshot(decodeWirePayload(snapshotType, bytes) as never)
/**
 * Bare rows are put into a snapshot of their own, as only the mapping of snapshots is at hand.
 * Both sides of a comparison then have the same shape.
 */
const readLines = (columns: number, lines: unknown) =>
  mapTerminalSnapshot({ grid: { columns, lines } } as never).grid.lines
const readFrame = (bytes: Uint8Array) => mapTerminalFrame(decodeWirePayload(frameType, bytes) as never)

/** What a client makes of its first snapshot and the frames after it. */
class ClientPicture {
  shown

  constructor(snapshot: Uint8Array) {
    this.shown = readSnapshot(snapshot)
  }

  /** False when the frame does not fit: the client asks for a snapshot then. */
  apply(bytes: Uint8Array): boolean {
    const { baseOutputSequence, rowPatches, ...frame } = readFrame(bytes)
    const { grid, outputSequence } = this.shown
    // Patches name rows by number only, so they are right just for the very picture they were made
    // from: the same output sequence and the same size.
    const fits =
      baseOutputSequence === outputSequence && frame.columns === grid.columns && frame.rows === grid.rows
    if (!fits) return false
    const lines = [...grid.lines]
    // Rows without a patch stay as they were. The list is a copy, so a picture that a test still
    // holds does not change.
    for (const { row, line } of rowPatches) lines[row] = line
    const { columns, rows, cursor, screen, input } = frame
    this.shown = { ...this.shown, ...frame, grid: { columns, rows, lines, cursor, screen, input } }
    return true
  }
}

/** A terminal without a program. */
class Stage implements ViewedTerminal {
  readonly paneId = 'pane'
  readonly terminalId = 'terminal'
  /**
   * Twenty columns, six rows and thirty rows of scrollback, small enough for short output to wrap,
   * scroll and push rows out.
   */
  readonly emulator = new Emulator(20, 6, 30, { answered() {}, rang() {}, titled() {} })
  readonly screen = new EncodedScreen(this.emulator)
  outputBytes = 0
  private sequence = 1
  readonly frames: Buffer[] = []
  framesDelivered = 0
  readonly view = new View(this, frame => this.frames.push(frame))
  /**
   * Must come after the emulator, the screen and the view, as fields are set in this order and the
   * snapshot needs them.
   */
  readonly client = new ClientPicture(this.view.snapshot())

  nextSequence() {
    this.sequence += 1
    return this.sequence
  }

  print(text: string) {
    this.emulator.parse(Buffer.from(text))
    this.outputBytes += text.length
    this.view.changed()
  }

  /** Brings the frames that have been sent to the client, which asks for a snapshot when one does not fit. */
  deliver() {
    // Takes the waiting frames out first. A frame that the view sends on being told it may go on
    // lands in the emptied list and waits for the next delivery.
    for (const frame of this.frames.splice(0)) {
      this.framesDelivered += 1
      if (!this.client.apply(frame)) this.client.shown = readSnapshot(this.view.snapshot())
      this.view.ready()
    }
  }

  shownText() {
    return this.client.shown.grid.lines.map(({ runs }) => runs.map(({ text }) => text).join(''))
  }
}

/** The rows as they are, with nothing remembered from before. */
function linesOf(emulator: Emulator, offset: number) {
  // Row 0 of the picture lies that many rows above the screen: with 25 rows of scrollback and an
  // offset of 20, it is row 5 counted from the oldest.
  const lines = Array.from({ length: emulator.rows }, (_, row) =>
    decodeWirePayload(rowType, encodeRow(emulator, emulator.scrollbackRows - offset + row)),
  )
  return readLines(emulator.columns, lines)
}

/**
 * The 23 letters are longer than a row of the stage and wrap. Wide, joined and combining
 * characters test cells that are not one letter in one column.
 */
const words = [
  'a',
  'word ',
  'x'.repeat(23),
  '한글',
  '✅',
  '👍🏽',
  'e\u0301',
  '\t',
  '\r',
  '\n',
  '\r\n',
  '\r\n\r\n\r\n',
]
const sequences = [
  ...['1;1H', '6;20H', '3;5H', 'A', 'C', 'K', '1K', 'J', '1J', '2J', '3J', 'L', '2M', '3P', '@', '2X'],
  ...['S', 'T', '2;4r', '1;3r', 'r', '31m', '44m', '7m', '4:3m', 'm', '?1049h', '?1049l', '?25l', '?25h'],
  ...['?7l', '?7h', '4h', '4l', '5b', '!p', '?6h', '?6l', '?1h', '?1002h', '?1002l', '2 q'],
].map(sequence => `\x1b[${sequence}`)
const others = ['\x1bM', '\x1bD', '\x1b7', '\x1b8', '\x1bc', '\x1b#8', '\x1b]8;;http://a\x07', '\x1b]8;;\x07']
/**
 * The words are listed twice so that text is not drowned by control sequences: 24 of 74 choices
 * instead of 12 of 62.
 */
const output = fc
  .array(fc.constantFrom(...words, ...words, ...sequences, ...others), { minLength: 1, maxLength: 6 })
  .map(parts => parts.join(''))
/**
 * The weights add up to 14, so 8 of 14 steps print, while a new size and scrolling come once each
 * on average.
 */
const step = fc.oneof(
  { weight: 8, arbitrary: output.map(text => ({ text })) },
  {
    weight: 1,
    arbitrary: fc.record({ columns: fc.integer({ min: 3, max: 30 }), rows: fc.integer({ min: 1, max: 9 }) }),
  },
  { weight: 1, arbitrary: fc.integer({ min: -20, max: 20 }).map(scrollBy => ({ scrollBy })) },
  { weight: 4, arbitrary: fc.constantFrom(1, 16, 600).map(wait => ({ wait })) },
)

test('whatever is printed, resized and scrolled, the frames bring the client what is there', () => {
  vi.useFakeTimers()
  try {
    fc.assert(
      fc.property(fc.array(step, { maxLength: 60 }), steps => {
        const stage = new Stage()
        for (const one of steps) {
          if ('text' in one) stage.print(one.text)
          else if ('columns' in one) {
            stage.emulator.resize(one.columns, one.rows, [])
            stage.view.changed()
          } else if ('scrollBy' in one) {
            // What is on its way goes first. The frames build on the picture that the new snapshot
            // replaces, and would not fit behind it.
            stage.deliver()
            stage.client.shown = readSnapshot(stage.view.scroll(one.scrollBy))
          } else {
            vi.advanceTimersByTime(one.wait)
            stage.deliver()
          }
        }
        // One round is not enough: a frame can be held back until the one before it is taken, or
        // while a program has announced a picture.
        for (let wait = 0; wait < 4; wait++) {
          vi.advanceTimersByTime(1000)
          stage.deliver()
        }
        const { grid, offsetFromBottom } = stage.client.shown
        // The comparison follows the view to where it has been scrolled, and not to the bottom.
        // The offset arrives as text.
        expect(grid.lines).toEqual(linesOf(stage.emulator, Number(offsetFromBottom)))
      }),
      { numRuns: 200 },
    )
  } finally {
    // Also after a failure, as the tests with real programs further down wait on real time.
    vi.useRealTimers()
  }
})

describe('a view', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  test('has one frame on its way, which is followed by one with all that came meanwhile', () => {
    const stage = new Stage()
    vi.advanceTimersByTime(16)
    stage.print('a')
    for (let line = 0; line < 100; line++) {
      stage.print(`\r\n${line}`)
      vi.advanceTimersByTime(100)
    }
    // Ten seconds of output have passed, but the first frame has not been taken, so nothing may
    // queue up behind it.
    expect(stage.frames).toHaveLength(1)
    stage.deliver()
    expect(stage.frames).toHaveLength(1)
    stage.deliver()
    expect(stage.shownText()).toEqual(['94', '95', '96', '97', '98', '99'])
    vi.advanceTimersByTime(10_000)
    expect(stage.frames).toEqual([])
  })

  test('shared by two windows gives both the same picture, also after a new size', () => {
    const stage = new Stage()
    stage.print('text')
    expect(readSnapshot(stage.view.snapshot())).toEqual(stage.client.shown)
    stage.emulator.resize(30, 6, [])
    stage.view.changed()
    vi.advanceTimersByTime(16)
    const [frame, ...more] = stage.frames.splice(0).map(readFrame)
    // A frame of a new size brings no rows. It does not fit the old picture, which makes the
    // client ask for a snapshot.
    expect(frame).toMatchObject({ columns: 30, rowPatches: [] })
    stage.view.ready()
    stage.print(' more')
    vi.advanceTimersByTime(1000)
    // Until somebody has taken a snapshot of the new size, further frames would have no picture to
    // build on, so none are sent.
    expect([...more, ...stage.frames]).toEqual([])
    const snapshot = readSnapshot(stage.view.snapshot())
    expect(snapshot.columns).toBe(30)
    expect(snapshot.grid.lines[0]).toMatchObject({ runs: [{ text: 'text more' }] })
    // Taking a snapshot for one window must not use up anything that the other one needs.
    expect(readSnapshot(stage.view.snapshot())).toEqual(snapshot)
  })

  test('stays on its rows when scrolled, and hears twice a second how far away the output is', () => {
    const stage = new Stage()
    stage.print(Array.from({ length: 20 }, (_, line) => `\r\n${line}`).join(''))
    stage.client.shown = readSnapshot(stage.view.scroll(-10))
    const rows = stage.shownText()
    for (let line = 0; line < 10; line++) {
      stage.print('\r\nmore')
      vi.advanceTimersByTime(100)
      stage.deliver()
    }
    // Ten lines in one second would be ten frames at the bottom; here only the distance changes.
    expect(stage.framesDelivered).toBe(2)
    expect(stage.shownText()).toEqual(rows)
    // The first 20 lines made 21 rows, 15 of them above the screen. Ten more make 25, and the
    // offset grows with them from 10 to 20.
    expect(stage.client.shown).toMatchObject({ offsetFromBottom: '20', maximumOffsetFromBottom: '25' })
    // The scrollback takes thirty rows.
    stage.print('\r\nmore'.repeat(22))
    vi.advanceTimersByTime(1000)
    stage.deliver()
    // 25 and 22 make 47 rows, of which 30 stay and 17 are discarded. The offset would be 42, so
    // the rows being read are gone and the view stops at the oldest one left.
    expect(stage.client.shown).toMatchObject({ offsetFromBottom: '30', discardedRows: '17' })
    stage.print('\x1b[?1049h')
    vi.advanceTimersByTime(1000)
    stage.deliver()
    expect(stage.client.shown).toMatchObject({ offsetFromBottom: '0', maximumOffsetFromBottom: '0' })
  })

  test('waits for pictures that a program has announced, for a second at most', () => {
    const stage = new Stage()
    vi.advanceTimersByTime(100)
    stage.print('\x1b[?2026hhalf')
    vi.advanceTimersByTime(900)
    expect(stage.frames).toEqual([])
    vi.advanceTimersByTime(200)
    stage.deliver()
    expect(stage.shownText()[0]).toBe('half')
    // One picture ends and the next begins in a single piece of output, so the second wait must
    // count anew.
    stage.print('\x1b[?2026l\x1b[?2026h')
    stage.print(' whole')
    vi.advanceTimersByTime(100)
    stage.print('\x1b[?2026l')
    // No time passes after the end of the picture: the frame has to leave at once.
    stage.deliver()
    expect(stage.shownText()[0]).toBe('half whole')
  })
})

const programs: [string, string[]][] = [
  ['vim text', ['GG', ':split\r', 'ggVG', 'd', 'u', 'ihello \x1b', ':q!\r', ':q!\r']],
  ['less text', [' ', ' ', 'b', '/한글\r', 'G', 'q']],
  ['htop', ['\x1b[B', '\x1b[B', 'q']],
  ['seq 1 100000', []],
]

test.each(programs)('%s: the frames bring the client what is there', async (command, keys) => {
  const folder = mkdtempSync(join(tmpdir(), 'frames-'))
  const linked = (text: string) => `\x1b]8;;http://example.com/a\x07${text}\x1b]8;;\x07`
  writeFileSync(join(folder, 'text'), `plain 한글 ✅ 👍🏽 ${linked('x'.repeat(200))}\n`.repeat(60))
  const terminal = new Terminal(
    {
      paneId: 'pane',
      terminalId: 'terminal',
      program: '/bin/sh',
      arguments: ['-i'],
      folder,
      environment: { HOME: folder, PATH: process.env.PATH!, LANG: 'C.UTF-8' },
      rows: 30,
      columns: 90,
      scrollbackLines: 1000,
    },
    folder,
    new OutputTurns(),
    {
      statusChanged() {},
      programStatusChanged() {},
      rang() {},
      commandStarted() {},
      prompted() {},
      commandFinished() {},
      exited() {},
    },
  )
  let framesHeard = 0
  let allFit = true
  const view = terminal.openView(frame => {
    framesHeard += 1
    // Unlike on the stage, no snapshot repairs a frame that does not fit. After the first one the
    // rest are not applied, and the test fails.
    allFit &&= client.apply(frame)
    // On a later turn, so that the next frame is not asked for from inside the delivery of this
    // one.
    setImmediate(() => view.ready())
  })
  const client = new ClientPicture(view.snapshot())
  for (const input of ['cat text\n', `${command}\n`, ...keys]) {
    terminal.input(Buffer.from(input))
    // Waits until 150 ms have brought no new frame. Starting at -1 makes it wait at least once,
    // even when nothing has come yet.
    for (let before = -1; before !== framesHeard; await sleep(150)) before = framesHeard
    expect(client.shown.grid.lines).toEqual(linesOf(terminal.emulator, 0))
    expect(allFit).toBe(true)
  }
  await terminal.end()
  rmSync(folder, { recursive: true })
})
