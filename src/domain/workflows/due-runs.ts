import { passedCronTimes } from './cron-times'
import type { Catchup } from './definition'

/** The service may just start anew, or be busy. */
const ON_TIME_MS = 60_000
/** A schedule of every minute would have 10,000 after a week. */
const MOST_MISSED = 1000

export interface DueRun {
  at: Date
  trigger: 'schedule' | 'catchup'
}

export interface DueRuns {
  runs: DueRun[]
  /** The last time that has been dealt with. It counts from there, and not from now: see `nextCronTime`. */
  counted: Date
}

/** What a schedule asks for now, when all its times up to `counted` have been dealt with. */
export function dueRuns(cron: string, catchup: Catchup, counted: Date, now: Date): DueRuns {
  const passed = passedCronTimes(cron, counted, now, catchup === 'all' ? MOST_MISSED : 1)
  const runs = passed.map((at): DueRun => {
    const isOnTime = at === passed.at(-1) && now.getTime() - at.getTime() < ON_TIME_MS
    return { at, trigger: isOnTime ? 'schedule' : 'catchup' }
  })
  return {
    runs: catchup === 'none' ? runs.filter(({ trigger }) => trigger === 'schedule') : runs,
    counted: passed.at(-1) ?? counted,
  }
}
