/*
 * Sets `TZ`, runs the function and compares what the environment holds afterwards, where undefined
 * means that the variable was deleted.
 */
import { expect, test, vi } from 'vitest'
import { nameTimeZone } from './name-time-zone'

test.each([
  [':/etc/localtime', undefined],
  ['/usr/share/zoneinfo/Europe/Berlin', 'Europe/Berlin'],
  ['Asia/Tokyo', 'Asia/Tokyo'],
  ['', ''],
])('the time zone "%s" gets the name %s', (TZ, name) => {
  vi.stubEnv('TZ', TZ)
  nameTimeZone()
  expect(process.env.TZ).toBe(name)
})
