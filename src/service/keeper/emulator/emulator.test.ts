/*
 * Feeds an emulator raw escape sequences and checks what it then reports of its modes, cursor,
 * replies and rows. Each test builds its own emulator through `start`, so screens and scrollbacks
 * are not shared. Output is parsed synchronously, which lets a check follow its `print` directly.
 * Rows count from the oldest one kept, so expected numbers in the scrollback tests follow from the
 * screen's height and the limit of 100 rows.
 */
import { expect, test } from 'vitest'
import type { TerminalAppearance } from '../../../domain/terminals/terminal-requests'
import { answerAppearance } from './appearance-answers'
import { Emulator } from './emulator'

function start(columns = 20, rows = 5) {
  const answers: string[] = []
  const titles: string[] = []
  const emulator = new Emulator(columns, rows, 100, {
    answered: text => answers.push(text),
    rang() {},
    titled: title => titles.push(title),
  })
  return { emulator, answers, titles, print: (text: string) => emulator.parse(Buffer.from(text)) }
}

const modes: [string, object][] = [
  [
    '',
    { wheelRouting: 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL', mouseEncoding: 'TERMINAL_MOUSE_ENCODING_LEGACY' },
  ],
  ['\x1b[?1049h', { wheelRouting: 'TERMINAL_WHEEL_ROUTING_ALTERNATE_SCROLL' }],
  ['\x1b[?9h', { mouseTracking: 'TERMINAL_MOUSE_TRACKING_PRESS' }],
  [
    '\x1b[?1000h\x1b[?1006h',
    { mouseTracking: 'TERMINAL_MOUSE_TRACKING_PRESS_RELEASE', mouseEncoding: 'TERMINAL_MOUSE_ENCODING_SGR' },
  ],
  [
    '\x1b[?1002h\x1b[?1016h',
    {
      mouseTracking: 'TERMINAL_MOUSE_TRACKING_BUTTON_MOTION',
      mouseEncoding: 'TERMINAL_MOUSE_ENCODING_SGR_PIXELS',
    },
  ],
  [
    '\x1b[?1049h\x1b[?1003h',
    {
      mouseTracking: 'TERMINAL_MOUSE_TRACKING_ANY_MOTION',
      wheelRouting: 'TERMINAL_WHEEL_ROUTING_MOUSE_REPORT',
    },
  ],
  ['\x1b[?1h\x1b[?2004h\x1b[?1004h', { applicationCursor: true, bracketedPaste: true, focusReporting: true }],
]

test.each(modes)('after %j the input state is %o', (output, state) => {
  const { emulator, print } = start()
  print(output)
  expect(emulator.inputState()).toMatchObject(state)
})

test('the default cursor holds until a program chooses another, and hidden ones are told', () => {
  const { emulator, print } = start()
  emulator.setDefaultCursorStyle('bar')
  // Exactly fills the row: the internal column becomes 20, which is reported as 19 with
  // `pendingWrap` set.
  print('x'.repeat(20))
  expect(emulator.cursor()).toMatchObject({
    column: 19,
    pendingWrap: true,
    style: 'TERMINAL_CURSOR_STYLE_BAR',
  })
  print('\x1b[3 q\x1b[?25l')
  expect(emulator.cursor()).toMatchObject({
    blinking: true,
    visible: false,
    style: 'TERMINAL_CURSOR_STYLE_UNDERLINE',
  })
  // Style 0 drops the program's choice, so the default set above applies again.
  print('\x1b[0 q')
  expect(emulator.cursor().style).toBe('TERMINAL_CURSOR_STYLE_BAR')
})

test('programs get the colours of the window', () => {
  const { emulator, answers, print } = start()
  const appearance = { foreground: 0x0a0b0c, background: 0xffffff, cursor: 1, colorScheme: 'light' }
  answerAppearance(
    emulator,
    () => appearance as TerminalAppearance,
    text => answers.push(text),
  )
  // The second `?` of the first query asks for the next colour, the background. Replies from both
  // callbacks land in one array, so their order is checked too.
  print('\x1b]10;?;?\x07\x1b]12;?\x1b\\\x1b[?996n\x1b[6n')
  expect(answers).toEqual([
    '\x1b]10;rgb:0a0a/0b0b/0c0c\x1b\\',
    '\x1b]11;rgb:ffff/ffff/ffff\x1b\\',
    '\x1b]12;rgb:0000/0000/0101\x1b\\',
    '\x1b[?997;2n',
    '\x1b[1;1R',
  ])
})

test('rows of the scrollback are found again after every new size', () => {
  const { emulator, print } = start(20, 5)
  for (let line = 0; line < 30; line++) print(`${String(line).padStart(3, '0').repeat(15)}\r\n`)
  let row = 3 * 10
  // Each answer is the row followed in the next resize, so an error would carry over.
  for (const columns of [45, 15, 60, 20, 33]) {
    ;[row] = emulator.resize(columns, 5, [row]) as [number]
    expect(emulator.lastLines(1000)[row]).toMatch(/^010/)
  }
})

test('a line keeps its characters in the scrollback, however often it is wrapped anew', () => {
  const { emulator, print } = start(20, 5)
  // Mixes wide, combined and joined characters, which a new width must neither split nor drop.
  const line = '终端 e\u0301 👩‍💻 '.repeat(15).trim()
  print(`${line}\r\nend${'\r\n'.repeat(20)}`)
  for (const columns of [7, 50, 3, 20]) {
    emulator.resize(columns, 5, [])
    expect(emulator.lastLines(1000).join('')).toBe(`${line}end`)
  }
})

test('a narrower width costs no line of the scrollback until others take its place', () => {
  const { emulator, print } = start(20, 5)
  // With the cursor's row these make 105 rows: 5 on the screen and exactly 100 above it.
  const lines = Array.from({ length: 104 }, (_, line) => String(line).padStart(20, '-'))
  print(`${lines.join('\r\n')}\r\n`)
  // At 3 columns each line needs 7 rows, far beyond the limit, yet none may be lost.
  for (const columns of [3, 20]) emulator.resize(columns, 5, [])
  expect(emulator.lastLines(1000)).toEqual(lines)
  emulator.resize(10, 5, [])
  print('\r\n'.repeat(200))
  expect(emulator.scrollbackRows).toBe(100)
})

test('a saved cursor comes back to its place on the screen, whatever has left that', () => {
  const { emulator, print } = start()
  // Two line feeds at the bottom scroll the screen between saving and restoring. The cursor must
  // return to screen row 2, not follow the text upwards.
  print('\x1b[3;1H\x1b7\x1b[5;1H\r\n\r\n\x1b8')
  expect(emulator.cursor().row - emulator.scrollbackRows).toBe(2)
})

test('rows that leave the scrollback are counted, whatever removes them', () => {
  const { emulator, print } = start()
  const total = () => emulator.discardedRows + emulator.scrollbackRows
  // Four line feeds reach the bottom and 200 scroll: 100 rows stay, 100 are discarded.
  print('\r\n'.repeat(204))
  expect([emulator.discardedRows, total()]).toEqual([100, 200])
  print('\x1b[3J')
  expect([emulator.discardedRows, total()]).toEqual([200, 200])
  print('\x1bc\r\n')
  expect(emulator.discardedRows).toBe(205)
  emulator.setScrollback(10)
  // The cursor is on the second row, so 3 line feeds reach the bottom and 21 scroll: 205 + 21 =
  // 226.
  print('\r\n'.repeat(24))
  expect(total()).toBe(226)
})

test('the cursor is reported from the margin in origin mode, until a change of columns clears both screen and margins', () => {
  const { emulator, answers, print } = start()
  // Row 2 within margins 3 to 4 is screen row 4, but is reported as 2. After the column mode the
  // margins span the screen, so row 9 is held to 5.
  print('old\x1b[3;4r\x1b[?6h\x1b[2;7H\x1b[6n\x1b[?6n\x1b[?3hnew\x1b[9;1H\x1b[6n')
  expect(answers).toEqual(['\x1b[2;7R', '\x1b[?2;7R', '\x1b[5;1R'])
  expect([emulator.columns, emulator.lastLines(5)]).toEqual([20, ['new']])
})

test.each(['\x1b7\x1b[H\x1b8', '\x1b[?1049hx\x1b[?1049l'])(
  'a full row keeps its last character over %j',
  away => {
    const { emulator, print } = start(5)
    // If the cursor came back on the last column instead of behind it, the 6 would overwrite the
    // 5.
    print(`12345${away}6`)
    expect(emulator.lastLines(5)).toEqual(['12345', '6'])
  },
)

const hostile = [
  '\x1b[2147483647L',
  '\x1b[2147483647I',
  'a\x1b[2147483647b',
  '\x1b[99;99H\x1b[1J',
  '\x1b[2147483647T',
]

test.each(hostile)('%j does not take for ever and does no harm', output => {
  const { emulator, print } = start()
  // Fills the scrollback first, so that the sequences also meet a full one.
  print('\r\n'.repeat(200))
  print(output)
  print('\x1b[H\x1b[2Jstill here')
  expect(emulator.lastLines(1)).toEqual(['still here'])
})
