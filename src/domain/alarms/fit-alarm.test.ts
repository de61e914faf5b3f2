import { expect, test } from 'vitest'
import type { AlarmRequest } from './alarm'
import { fitAlarm } from './fit-alarm'

test.each([
  ['short', 'short'],
  ['x'.repeat(101), 'x'.repeat(100)],
  [`${'x'.repeat(99)}👩‍💻 and more`, 'x'.repeat(99)],
  [`${'x'.repeat(95)}👩‍💻 and more`, `${'x'.repeat(95)}👩‍💻`],
])('a subtitle "%s" is shown as "%s"', (subtitle, shown) => {
  const alarm = { title: 'Task Done', subtitle, body: 'b'.repeat(400) } as AlarmRequest
  expect(fitAlarm(alarm)).toEqual({ title: 'Task Done', subtitle: shown, body: 'b'.repeat(300) })
})
