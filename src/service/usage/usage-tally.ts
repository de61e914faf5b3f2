/*
 * Adds up model answers into totals and keeps such totals apart by key. `add` is the one place
 * where the counts change, and the rest is derived from them when asked. `UsageTallies.of` hands
 * out the tally of a key for the caller to add to. `heaviest` and `latest` sort copies, so the map
 * keeps its order of insertion.
 */
import type { UsageSummary } from '../../domain/usage/usage-records'
import type { ModelAnswer } from './usage-notes'

/** Sums answers that have something in common. */
export class UsageTally {
  events = 0
  inputTokens = 0
  outputTokens = 0
  lastAnswer: ModelAnswer | undefined
  private cachedInputTokens = 0
  private reasoningTokens = 0
  private costUsd = 0
  private pricedEvents = 0
  private readonly sessionIds = new Set<string>()
  private lastSessionId: string | undefined

  add(answer: ModelAnswer, sessionId: string): void {
    this.events++
    this.inputTokens += answer.inputTokens
    this.cachedInputTokens += answer.cachedInputTokens
    this.outputTokens += answer.outputTokens
    this.reasoningTokens += answer.reasoningTokens
    // An answer without a price still counts as an event. With 12 of 13 events priced, `summary`
    // says both that there is a cost and that it is partial.
    if (answer.costUsd !== undefined) {
      this.costUsd += answer.costUsd
      this.pricedEvents++
    }
    // Most answers follow one of the same conversation.
    if (sessionId !== this.lastSessionId) this.sessionIds.add(sessionId)
    this.lastSessionId = sessionId
    // Answers may come out of order of time. Of two at the same time, the first one stays.
    if (!this.lastAnswer || answer.atMs > this.lastAnswer.atMs) this.lastAnswer = answer
  }

  get totalTokens(): number {
    // Cached and reasoning tokens are totalled on their own and are not added here.
    return this.inputTokens + this.outputTokens
  }

  get sessions(): number {
    return this.sessionIds.size
  }

  summary(topModel: string, topProject: string): UsageSummary {
    return {
      totalTokens: String(this.totalTokens),
      inputTokens: String(this.inputTokens),
      cachedInputTokens: String(this.cachedInputTokens),
      outputTokens: String(this.outputTokens),
      reasoningOutputTokens: String(this.reasoningTokens),
      sessions: String(this.sessions),
      events: String(this.events),
      estimatedCostUsd: this.costUsd,
      hasEstimatedCost: this.pricedEvents > 0,
      hasPartialCost: this.pricedEvents < this.events,
      topModel,
      topProject,
    }
  }
}

/** One tally for each key, which starts with its first answer. */
export class UsageTallies {
  private readonly tallies = new Map<string, UsageTally>()

  of(key: string): UsageTally {
    const tally = this.tallies.get(key) ?? new UsageTally()
    this.tallies.set(key, tally)
    return tally
  }

  /** What has taken most tokens comes first. */
  heaviest(): [key: string, tally: UsageTally][] {
    return [...this.tallies].sort(([, one], [, other]) => other.totalTokens - one.totalTokens)
  }

  latest(): [key: string, tally: UsageTally][] {
    // `of` makes a tally without an answer, so one has to be added before this is called.
    return [...this.tallies].sort(([, one], [, other]) => other.lastAnswer!.atMs - one.lastAnswer!.atMs)
  }
}
