import { Cron } from 'croner'
import type { DefinitionFault, FaultValues } from './definition-faults'

const ANY_YEAR = new Date('2000-01-01T00:00:00Z')

/** Why a schedule cannot be kept, if there is a reason. */
export function faultInCron(cron: string): [DefinitionFault, FaultValues?] | undefined {
  // The library also knows seconds, years and words such as "@daily", which no other page of ours does.
  if (cron.trim().split(/\s+/).length !== 5) return ['otherFields']
  try {
    return nextCronTime(cron, ANY_YEAR) ? undefined : ['noSuchDay']
  } catch (error) {
    const reason = (error as Error).message.replace(/^CronPattern: /, '')
    return ['noSchedule', { reason }]
  }
}

/**
 * In the machine's own time zone. Counted from the last time, so that an hour that the clock repeats does not bring a
 * daily time twice.
 */
export function nextCronTime(cron: string, after: Date): Date | undefined {
  return new Cron(cron).nextRun(after) ?? undefined
}

/** The latest times after one moment and up to another, in order. */
export function passedCronTimes(cron: string, after: Date, until: Date, most: number): Date[] {
  const schedule = new Cron(cron)
  const times: Date[] = []
  // The library leaves out the moment itself.
  let [time] = schedule.previousRuns(1, new Date(until.getTime() + 1))
  while (time && time > after && times.length < most) {
    times.push(time)
    time = schedule.previousRuns(1, time)[0]
  }
  return times.reverse()
}
