/*
 * Plays schedules against given clocks, to see which runs fall due, when, and with which trigger.
 */
import { expect, onTestFinished, test } from 'vitest'
import { nextCronTime } from './cron-times'
import { dueRuns } from './due-runs'

const MINUTE_MS = 60_000

/** Berlin leaves out the hour from 2:00 on in March, and has it twice in October. */
function liveInBerlin(): void {
  const { TZ } = process.env
  process.env.TZ = 'Europe/Berlin'
  onTestFinished(() => {
    // Assigning undefined would store the text "undefined" as the time zone.
    if (TZ === undefined) delete process.env.TZ
    else process.env.TZ = TZ
  })
}

test.each([
  ['2026-03-28T12:00', '30 2 * * *', ['03-29T03:00', '03-30T02:30']],
  ['2026-10-24T12:00', '30 2 * * *', ['10-25T02:30', '10-26T02:30']],
  ['2026-10-24T12:00', '0 3 * * *', ['10-25T03:00', '10-26T03:00']],
])('no time is lost or doubled when the clock changes after %s: %s', (from, cron, expected) => {
  liveInBerlin()
  const start = new Date(from)
  const runs: string[] = []
  let counted = start
  // A service that is off now and then for an hour or two, and otherwise looks every few minutes.
  const looks = [...Array(500).keys()].filter(look => look % 17 > 11 || look % 5 === 0)
  // 500 steps of 5 minutes make about 41 hours, which covers both expected days. Each look starts
  // from the `counted` of the one before, as the service must.
  for (const look of looks) {
    const due = dueRuns(cron, 'all', counted, new Date(start.getTime() + look * 5 * MINUTE_MS))
    counted = due.counted
    // The Swedish format is "2026-03-29 03:00:00", of which the month to the minute is kept.
    runs.push(...due.runs.map(({ at }) => at.toLocaleString('sv').slice(5, 16).replace(' ', 'T')))
  }
  expect(runs).toEqual(expected)
  // Shows that the count has moved past the last run, so nothing is still waiting.
  expect(nextCronTime(cron, counted)!.getTime()).toBeGreaterThan(start.getTime() + 40 * 60 * MINUTE_MS)
})

test('what was missed is run as the workflow says', () => {
  const counted = new Date('2026-05-05T08:30')
  const now = new Date('2026-05-05T12:00:30')
  const runs = (catchup: 'latest' | 'none' | 'all', until = now) =>
    dueRuns('0 * * * *', catchup, counted, until).runs.map(({ at, trigger }) => `${at.getHours()} ${trigger}`)
  // At 12:00:30 the noon run is 30 seconds old and still on time; the three before it are not.
  expect(runs('all')).toEqual(['9 catchup', '10 catchup', '11 catchup', '12 schedule'])
  expect(runs('latest')).toEqual(['12 schedule'])
  expect(runs('none')).toEqual(['12 schedule'])
  const later = new Date('2026-05-05T12:30')
  // Half an hour late, noon is no longer on time: "latest" makes up for it, "none" drops it.
  expect([runs('latest', later), runs('none', later)]).toEqual([['12 catchup'], []])
})
