import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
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

const schema = resolveProtocolSchemaPath()
const snapshotType = loadWireType(schema, 'TerminalSnapshot')
const frameType = loadWireType(schema, 'TerminalFrame')
const rowType = loadWireType(schema, 'TerminalRow')
const readSnapshot = (bytes: Uint8Array) =>
  mapTerminalSnapshot(decodeWirePayload(snapshotType, bytes) as never)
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
    const fits =
      baseOutputSequence === outputSequence && frame.columns === grid.columns && frame.rows === grid.rows
    if (!fits) return false
    const lines = [...grid.lines]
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
  readonly emulator = new Emulator(20, 6, 30, { answered() {}, rang() {}, titled() {} })
  readonly screen = new EncodedScreen(this.emulator)
  outputBytes = 0
  picturePendingSince: number | undefined
  private sequence = 1
  private readonly frames: Buffer[] = []
  readonly view = new View(this, frame => this.frames.push(frame))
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
    for (const frame of this.frames.splice(0)) {
      if (!this.client.apply(frame)) this.client.shown = readSnapshot(this.view.snapshot())
      this.view.ready()
    }
  }

  /** The rows as they are now, read anew. */
  lines() {
    const { emulator, client } = this
    const top = emulator.scrollbackRows - Number(client.shown.offsetFromBottom)
    return Array.from({ length: emulator.rows }, (_, row) =>
      decodeWirePayload(rowType, encodeRow(emulator, top + row)),
    )
  }
}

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
const output = fc
  .array(fc.constantFrom(...words, ...words, ...sequences, ...others), { minLength: 1, maxLength: 6 })
  .map(parts => parts.join(''))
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
            stage.deliver()
            stage.client.shown = readSnapshot(stage.view.scroll(one.scrollBy))
          } else {
            vi.advanceTimersByTime(one.wait)
            stage.deliver()
          }
        }
        for (let wait = 0; wait < 4; wait++) {
          vi.advanceTimersByTime(1000)
          stage.deliver()
        }
        expect(stage.client.shown.grid.lines.map(withoutEmptyLinks)).toEqual(
          stage.lines().map(withoutEmptyLinks),
        )
      }),
      { numRuns: Number(process.env.RUNS ?? 1000) },
    )
  } finally {
    vi.useRealTimers()
  }
})

function withoutEmptyLinks(line: unknown) {
  return JSON.parse(
    JSON.stringify(line, (key, value) => (key === 'hyperlink' && value === '' ? undefined : value)),
  )
}
