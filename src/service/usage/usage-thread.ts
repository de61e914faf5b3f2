/*
 * Reads transcripts in a thread of its own and sums up what they tell. The scans take turns
 * through `scans` and leave their results in the variables below, from which `summarise` works
 * without waiting for a scan. A summary may therefore show a scan half done, and there are no
 * transcripts to sum up before `catchUp` or `readAnew` has begun.
 */
import { errorMessage } from '../../domain/error-message'
import { InTurn } from '../../domain/in-turn'
import type { UsageSnapshot } from '../../domain/usage/usage-records'
import { answerCalls } from '../threads/answer-calls'
import { summariseUsage } from './summarise-usage'
import { noteOpenCode, USAGE_READERS } from './transcript-readers'
import { TranscriptUsage } from './transcript-usage'
import type { ToldLimits, UsageNotes } from './usage-notes'

const scans = new InTurn()
let known: TranscriptUsage | undefined
let openCode: UsageNotes[] = []
let scannedAtMs = 0
let scanError = ''

const calls = {
  /** Reads what is new. */
  catchUp: (home: string, indexPath: string) =>
    scans.run(async () => {
      // The index is read once, before the first scan, so that the scan can go on from it.
      if (!known) {
        known = new TranscriptUsage(home, indexPath)
        known.readIndex()
      }
      await scan(known)
    }),

  /** What was known is there until all has been read again. */
  readAnew: (home: string, indexPath: string) =>
    scans.run(async () => {
      const fresh = new TranscriptUsage(home, indexPath)
      known ??= fresh
      await scan(fresh)
      known = fresh
    }),

  noteOpenCode(json: string): void {
    openCode = noteOpenCode(json)
  },

  /** `heardLimits` are those that stand in no transcript, by the kind of agent. */
  summarise(
    rangeDays: number,
    kinds: string[],
    heardLimits: Readonly<Record<string, ToldLimits>>,
  ): UsageSnapshot {
    const transcripts = new Map(kinds.map(kind => [kind, transcriptsOf(kind)]))
    const { summary, daily, providers } = summariseUsage(transcripts, heardLimits, rangeDays, Date.now())
    return {
      historyAvailable: providers.some(({ summary }) => summary),
      scanError,
      updatedAtUnixMs: String(scannedAtMs),
      summary,
      daily,
      providers,
    }
  },

  writeIndex: () => known?.writeIndex(),
}

export type UsageCalls = typeof calls
answerCalls(calls)

/**
 * A failure is kept as text for the snapshot instead of being thrown, and the time of the last
 * scan that worked stays.
 */
async function scan(usage: TranscriptUsage): Promise<void> {
  try {
    await usage.catchUp()
    scanError = ''
    scannedAtMs = Date.now()
  } catch (error) {
    scanError = errorMessage(error)
  }
}

/**
 * Empty for a kind that has no reader, and for transcripts as long as no scan has begun.
 */
function transcriptsOf(kind: string): UsageNotes[] {
  if (kind === 'opencode') return openCode
  if (!(kind in USAGE_READERS) || !known) return []
  return known
    .filesOf(kind)
    .sort((one, other) => one.createdAtMs - other.createdAtMs)
    .map(({ notes }) => notes)
}
