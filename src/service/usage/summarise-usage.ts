/*
 * Adds up the answers of all transcripts into one summary, a list of days and one entry for each
 * kind of agent. A single pass over the answers feeds the tallies of all kinds, of the kind and of
 * the session together. Limits take a path of their own, from what was heard or else from the
 * transcripts, and lose the windows that have ended by `now`.
 */
import { baseName } from '../../domain/files/paths'
import { latestDays } from '../../domain/usage/local-days'
import { quotaForecast } from '../../domain/usage/quota-forecast'
import type {
  QuotaWindow,
  UsageDay,
  UsageProvider,
  UsageRow,
  UsageSummary,
} from '../../domain/usage/usage-records'
import { notedAnswers, type ToldLimits, type ToldWindow, type UsageNotes } from './usage-notes'
import { UsageTallies, UsageTally } from './usage-tally'

const MOST_ROWS = 30

interface UsageOfAll {
  summary: UsageSummary
  daily: UsageDay[]
  providers: UsageProvider[]
}

/** `transcripts` has those of each kind of agent, the oldest first, since a later one may repeat their answers. */
export function summariseUsage(
  transcripts: ReadonlyMap<string, UsageNotes[]>,
  heardLimits: Readonly<Record<string, ToldLimits>>,
  rangeDays: number,
  now: number,
): UsageOfAll {
  const days = latestDays(now, rangeDays).map(day => ({ ...day, tokens: 0 }))
  const all = new UsageTally()
  const models = new UsageTallies()
  const projects = new UsageTallies()

  const providers = [...transcripts].map(([kind, ofKind]) => {
    const own = new UsageTally()
    const ownModels = new UsageTallies()
    const ownProjects = new UsageTallies()
    const sessions = new UsageTallies()
    const folders = new Map<string, string>()
    // Made anew for each kind, so keys are compared only among transcripts of one kind. The first
    // transcript with an answer gets it: a later one that repeats it adds no tokens for it.
    const counted = new Set<number>()
    for (const notes of ofKind) {
      const { sessionId, folder } = notes
      for (const answer of notedAnswers(notes)) {
        // Takes the last day that began by then, so the days must run from old to new. With days
        // starting at 0, 100 and 200, an answer at 150 goes to the second, one at 250 to the
        // third, and one before 0 is left out of every tally.
        const day = days.findLast(({ startsAtMs }) => startsAtMs <= answer.atMs)
        if (!day || counted.has(answer.key)) continue
        counted.add(answer.key)
        day.tokens += answer.inputTokens + answer.outputTokens
        if (!folders.has(sessionId)) folders.set(sessionId, folder)
        const tallies = [all, own, models.of(answer.model), ownModels.of(answer.model)]
        tallies.push(projects.of(folder), ownProjects.of(folder), sessions.of(sessionId))
        for (const tally of tallies) tally.add(answer, sessionId)
      }
    }

    // What was heard replaces the transcripts' limits as a whole; the two are not merged.
    const heard = heardLimits[kind]
    const limits = heard ? [heard] : latestLimits(ofKind)
    return {
      kind,
      summary: ofKind.length > 0 ? summaryOf(own, ownModels, ownProjects) : null,
      updatedAtUnixMs: String(Math.max(0, ...limits.map(({ toldAtMs }) => toldAtMs))),
      limitWindows: limits.flatMap(told => currentWindows(told, now)),
      modelBreakdown: rowsOf(ownModels, model => model),
      projectBreakdown: rowsOf(ownProjects, baseName),
      recentSessions: sessions
        .latest()
        .slice(0, MOST_ROWS)
        .map(([sessionId, { lastAnswer, events, inputTokens, outputTokens, totalTokens }]) => ({
          sessionId,
          lastActiveAt: new Date(lastAnswer!.atMs).toISOString(),
          projectLabel: baseName(folders.get(sessionId)!),
          model: lastAnswer!.model,
          events: String(events),
          inputTokens: String(inputTokens),
          outputTokens: String(outputTokens),
          totalTokens: String(totalTokens),
        })),
    }
  })

  // Has to follow the pass above, which fills `days` and `all` as it goes.
  const daily = days.map(({ key, tokens }) => ({ day: key, totalTokens: String(tokens) }))
  return { summary: summaryOf(all, models, projects), daily, providers }
}

function summaryOf(tally: UsageTally, models: UsageTallies, projects: UsageTallies): UsageSummary {
  const [topModel = ''] = models.heaviest()[0] ?? []
  const [topProject = ''] = projects.heaviest()[0] ?? []
  return tally.summary(topModel, baseName(topProject))
}

/**
 * The key stays whole beside its label, so two folders with the same base name remain two rows.
 */
function rowsOf(tallies: UsageTallies, labelOf: (key: string) => string): UsageRow[] {
  return tallies
    .heaviest()
    .slice(0, MOST_ROWS)
    .map(([key, { sessions, events, totalTokens }]) => ({
      key,
      label: labelOf(key),
      sessions: String(sessions),
      events: String(events),
      totalTokens: String(totalTokens),
    }))
}

/** Every transcript has the limits of its own time. */
function latestLimits(transcripts: readonly UsageNotes[]): ToldLimits[] {
  const latest = new Map<string, ToldLimits>()
  for (const [name, told] of transcripts.flatMap(({ limits }) => Object.entries(limits))) {
    // At equal times the one found first stays.
    if (told.toldAtMs > (latest.get(name)?.toldAtMs ?? 0)) latest.set(name, told)
  }
  return [...latest.values()]
}

/** Without those that have begun anew since, of which nothing is known. */
function currentWindows({ toldAtMs, windows }: ToldLimits, now: number): QuotaWindow[] {
  // Where no reset was told, `resetsAtMs` is zero and the window counts as running for its full
  // length from the telling: 300 minutes end 18,000,000 ms after `toldAtMs`.
  const endOf = ({ resetsAtMs, windowMinutes }: ToldWindow) => resetsAtMs || toldAtMs + windowMinutes * 60_000
  return windows
    .filter(window => endOf(window) > now)
    .map(({ windowMinutes, usedPercent, resetsAtMs, scope }) => ({
      windowMinutes,
      usedPercent,
      resetsAtUnixMs: String(resetsAtMs),
      scopeLabel: scope,
      ...quotaForecast(windowMinutes, usedPercent, resetsAtMs, now),
    }))
}
