/*
 * Checks how records sent by a scripted service arrive at the client's callers. The first test
 * pushes events and compares what comes out with complete records, in which values that were not
 * sent have become defaults. The second answers subscriptions with oversized grids and looks at
 * what is cut and what is refused. Each test opens its own connection, so neither depends on the
 * other.
 */
import { expect, test } from 'vitest'
import { answer, connect } from '../testing/scripted-service'

const style = { foreground: 1, background: 2, flags: 1, underline: 3 }
/**
 * Decoding fills in the two flags that were not sent, while a missing underlineColor stays
 * missing, so a sent 0 can be told from none.
 */
const fullStyle = { ...style, foregroundDefault: false, backgroundDefault: false }

test('a frame keeps what was sent and leaves out what was not', async () => {
  const { service, events } = await connect()
  const texts = { id: 'n', source: 'service', title: 'Hello', body: '', createdAt: '2026-03-01T12:00:00Z' }
  const runs = [
    { text: 'a', hyperlink: 'https://a.example', style: { ...style, underlineColor: 0 } },
    { column: 1, text: '한', style },
  ]
  service.send(
    {
      event: {
        sequence: 7,
        terminalFrame: { paneId: 'p', columns: 80, rowPatches: [{ row: 2, line: { runs } }] },
      },
    },
    { event: { sequence: 8 } },
    { event: { sequence: 9, notification: { notificationJson: '' } } },
    {
      event: { sequence: 10, notification: { notificationJson: JSON.stringify({ ...texts, actions: {} }) } },
    },
  )
  // Four events go out and two are expected, those with sequence 7 and 10.
  await expect.poll(() => events.length).toBe(2)
  // The strict comparison also fails on keys that hold undefined, so cursor and inputEcho must be
  // absent altogether.
  expect(events[0]).toStrictEqual({
    kind: 'terminalFrame',
    sequence: '7',
    paneId: 'p',
    terminalId: '',
    baseOutputSequence: '0',
    outputSequence: '0',
    columns: 80,
    rows: 0,
    rowPatches: [
      {
        row: 2,
        line: {
          wrapped: false,
          runs: [
            {
              column: 0,
              text: 'a',
              hyperlink: 'https://a.example',
              style: { ...fullStyle, underlineColor: 0 },
            },
            { column: 1, text: '한', style: fullStyle },
          ],
        },
      },
    ],
    screen: 'TERMINAL_SCREEN_PRIMARY',
    input: {
      wheelRouting: 'TERMINAL_WHEEL_ROUTING_HOST_SCROLL',
      mouseTracking: 'TERMINAL_MOUSE_TRACKING_NONE',
      mouseEncoding: 'TERMINAL_MOUSE_ENCODING_LEGACY',
      applicationCursor: false,
      bracketedPaste: false,
      focusReporting: false,
    },
    offsetFromBottom: '0',
    maximumOffsetFromBottom: '0',
    discardedRows: '0',
  })
  const notification = { ...texts, seen: false, merged: 0, target: null, actions: [] }
  expect(events[1]).toEqual({ kind: 'notification', sequence: '10', notification })
})

test('a terminal has as many rows as lines, no more than work, and no more text than finds room', async () => {
  const { client, service } = await connect()
  const run = { text: 'a'.repeat(9999), style }
  const lines = [{ runs: Array(99).fill(run) }, {}]
  answer(service, {
    subscribeTerminal: ({ paneId }) => ({
      terminalSnapshot: { grid: { columns: Number(paneId), rows: 4_000_000_000, lines } },
    }),
  })
  const { grid } = await client.subscribeTerminal('80')
  expect(grid).toMatchObject({ columns: 80, rows: 2 })
  // The 80 columns leave room for 80 * 32 = 2560 characters, well below the 4000 allowed here.
  expect(grid.lines[0]!.runs.map(({ text }) => text).join('').length).toBeLessThan(80 * 50)
  await expect(client.subscribeTerminal('4000000000')).rejects.toThrow('invalid terminal grid')
})
