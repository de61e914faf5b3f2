import { costInUsd, type PricedTokens } from '../../domain/usage/model-prices'
import { timeOf } from '../agent-history/readers/transcript'
import { stringValue } from '../state/value-readers'

/** What one answer of a model has taken. */
export interface ModelAnswer {
  atMs: number
  model: string
  /** With the cached ones. */
  inputTokens: number
  cachedInputTokens: number
  /** With those of the reasoning. */
  outputTokens: number
  reasoningTokens: number
  /** Missing where the price is not known. */
  costUsd?: number
}

/** How much of its limits an agent's account has used. */
export interface ToldLimits {
  toldAtMs: number
  windows: ToldWindow[]
}

export interface ToldWindow {
  windowMinutes: number
  usedPercent: number
  /** Zero where the agent does not tell. */
  resetsAtMs: number
  /** The model or group of models to which the limit applies; empty for the whole account. */
  scope: string
}

/** What a transcript has told so far. */
export interface UsageNotes {
  sessionId: string
  folder: string
  /** By the ids that stay the same where a fork or a resumed conversation repeats an answer. */
  answers: Record<string, ModelAnswer>
  /** By the names that the agent gives to its groups of limits. */
  limits: Record<string, ToldLimits>
}

/** Nothing older is ever asked for. */
const KEPT_MS = 92 * 24 * 60 * 60_000

interface ToldAnswer extends PricedTokens {
  id: unknown
  timestamp: unknown
  model: unknown
  /** A part of the output. */
  reasoning?: number
  /** Where the agent has worked it out itself. */
  costUsd?: number
}

export function noteAnswer({ answers }: UsageNotes, told: ToldAnswer): void {
  const { id, timestamp, fresh, cached, written, writtenForAnHour = 0, output, reasoning = 0 } = told
  const atMs = typeof timestamp === 'number' ? timestamp : (timeOf(timestamp) ?? 0)
  const model = stringValue(told.model)
  if (atMs < Date.now() - KEPT_MS) return
  answers[stringValue(id)] = {
    atMs,
    model,
    inputTokens: fresh + cached + written + writtenForAnHour,
    cachedInputTokens: cached,
    outputTokens: output,
    reasoningTokens: reasoning,
    costUsd: told.costUsd ?? costInUsd(model, told),
  }
}

/** A transcript may hold anything, and what is no count must not spoil the sums. */
export function tokenCount(value: unknown): number {
  return Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : 0
}
