import { expect, test } from 'vitest'
import type { AlarmRequest } from './alarm'
import { fitAlarm } from './fit-alarm'

test.each([
  ['x'.repeat(100), 'x'.repeat(100)],
  ['x'.repeat(101), `${'x'.repeat(99)}…`],
  [`${'x'.repeat(98)}👩‍💻 and more`, `${'x'.repeat(98)}…`],
  [`${'x'.repeat(94)}👩‍💻 and more`, `${'x'.repeat(94)}👩‍💻…`],
])('a subtitle "%s" is shown as "%s"', (subtitle, shown) => {
  const alarm = { title: 'Task Done', subtitle, body: 'b'.repeat(400) } as AlarmRequest
  expect(fitAlarm(alarm)).toEqual({ title: 'Task Done', subtitle: shown, body: `${'b'.repeat(299)}…` })
})
