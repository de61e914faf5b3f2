import { costInUsd, type PricedTokens } from '../../domain/usage/model-prices'
import { timeOf } from '../agent-history/readers/transcript'
import { stringValue } from '../state/value-readers'

/** What one answer of a model has taken. */
export interface ModelAnswer {
  /** Stands for the id that stays the same where a fork or a resumed conversation repeats the answer. */
  key: number
  atMs: number
  model: string
  /** With the cached ones. */
  inputTokens: number
  cachedInputTokens: number
  /** With those of the reasoning. */
  outputTokens: number
  reasoningTokens: number
  /** Undefined where the price is not known. */
  costUsd: number | undefined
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
  models: string[]
  /** As `COLUMNS` numbers for each: a busy machine has hundreds of thousands. */
  answers: number[]
  /** By the names that the agent gives to its groups of limits. */
  limits: Record<string, ToldLimits>
}

const COLUMNS = 8
const UNKNOWN_COST = -1

export function blankNotes(): UsageNotes {
  return { sessionId: '', folder: '', models: [], answers: [], limits: {} }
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

export function noteAnswer({ models, answers }: UsageNotes, told: ToldAnswer): void {
  const { id, timestamp, fresh, cached, written, writtenForAnHour = 0, output, reasoning = 0 } = told
  const atMs = typeof timestamp === 'number' ? new Date(timestamp).getTime() : timeOf(timestamp)
  // Not a number where no clock can have shown it.
  if (!atMs || atMs < Date.now() - KEPT_MS) return

  const key = keyOf(stringValue(id))
  const model = stringValue(told.model)
  if (!models.includes(model)) models.push(model)
  const costUsd = told.costUsd ?? costInUsd(model, told)
  // An answer is often repeated at once, as it grows.
  const isRepeated = answers.at(-COLUMNS) === key
  answers.splice(
    isRepeated ? -COLUMNS : answers.length,
    COLUMNS,
    key,
    atMs,
    models.indexOf(model),
    fresh + cached + written + writtenForAnHour,
    cached,
    output,
    reasoning,
    costUsd === undefined ? UNKNOWN_COST : Number(costUsd.toFixed(9)),
  )
}

/** The latest first, since only the last line about an answer tells all that it took. */
export function* notedAnswers({ models, answers }: UsageNotes): Generator<ModelAnswer> {
  for (let at = answers.length - COLUMNS; at >= 0; at -= COLUMNS) {
    const costUsd = answers[at + 7]!
    yield {
      key: answers[at]!,
      atMs: answers[at + 1]!,
      model: models[answers[at + 2]!]!,
      inputTokens: answers[at + 3]!,
      cachedInputTokens: answers[at + 4]!,
      outputTokens: answers[at + 5]!,
      reasoningTokens: answers[at + 6]!,
      costUsd: costUsd === UNKNOWN_COST ? undefined : costUsd,
    }
  }
}

/** A number of 52 bits, which two ids share once in billions of machines. */
function keyOf(id: string): number {
  let [high, low] = [0xdeadbeef, 0x41c6ce57]
  for (let index = 0; index < id.length; index++) {
    const code = id.charCodeAt(index)
    high = Math.imul(high ^ code, 0x9e3779b1)
    low = Math.imul(low ^ code, 0x5f356495)
  }
  high = Math.imul(high ^ (high >>> 16), 0x85ebca6b) ^ Math.imul(low ^ (low >>> 13), 0xc2b2ae35)
  low = Math.imul(low ^ (low >>> 16), 0x85ebca6b) ^ Math.imul(high ^ (high >>> 13), 0xc2b2ae35)
  return (high >>> 12) * 2 ** 32 + (low >>> 0)
}

/** A transcript may hold anything, and what is no count must not spoil the sums. */
export function tokenCount(value: unknown): number {
  return Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : 0
}
