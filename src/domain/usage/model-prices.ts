/** Tokens of one answer. Each kind has its own price, and none is part of another. */
export interface PricedTokens {
  fresh: number
  cached: number
  /** Into a cache that lasts for minutes, and into one that lasts for an hour. */
  written: number
  writtenForAnHour?: number
  output: number
}

/** Dollars for a million tokens. */
interface Price {
  fresh: number
  cached: number
  written: number
  output: number
}

/** The vendors' list prices on this day. Whoever brings them up to date changes it, too. */
export const PRICES_AS_OF = '2026-12-26'

const PRICES: [models: RegExp, price: Price][] = [
  [/^claude-fable-5$/, { fresh: 10, cached: 1, written: 12.5, output: 50 }],
  [/^claude-fable-5-1$/, { fresh: 10, cached: 0.25, written: 12.5, output: 50 }],
  [/^claude-opus-(4-[5-8]|5)$/, { fresh: 5, cached: 0.5, written: 6.25, output: 25 }],
  [/^claude-opus-5-[56]$/, { fresh: 4, cached: 0.2, written: 5, output: 20 }],
  [/^claude-sonnet-4-[56]$/, { fresh: 3, cached: 0.3, written: 3.75, output: 15 }],
  [/^claude-sonnet-5$/, { fresh: 2, cached: 0.2, written: 2.5, output: 10 }],
  [/^claude-sonnet-5-[56]$/, { fresh: 2, cached: 0.1, written: 2.5, output: 10 }],
  [/^claude-haiku-4-5$/, { fresh: 1, cached: 0.1, written: 1.25, output: 5 }],
  [/^claude-haiku-5-5$/, { fresh: 0.1, cached: 0.01, written: 0.125, output: 0.5 }],

  [/^gpt-5(\.1)?(-codex(-max)?)?$/, { fresh: 1.25, cached: 0.125, written: 1.25, output: 10 }],
  [/^gpt-5\.(2|2-codex|3-codex)$/, { fresh: 1.75, cached: 0.175, written: 1.75, output: 14 }],
  [/^gpt-5\.4$/, { fresh: 2.5, cached: 0.25, written: 2.5, output: 15 }],
  [/^gpt-5\.5$/, { fresh: 5, cached: 0.5, written: 5, output: 30 }],
  [/^gpt-5\.6(-sol)?$/, { fresh: 4, cached: 0.4, written: 5, output: 20 }],
  [/^gpt-5\.6-terra$/, { fresh: 2, cached: 0.2, written: 2.5, output: 12 }],
  [/^gpt-5\.6-luna$/, { fresh: 0.2, cached: 0.02, written: 0.25, output: 1.2 }],
  [/^gpt-6-astra$/, { fresh: 10, cached: 1, written: 12.5, output: 50 }],
  [/^gpt-6-sol$/, { fresh: 2, cached: 0.2, written: 2.5, output: 10 }],
  [/^gpt-6\.1-sol$/, { fresh: 2, cached: 0.1, written: 2.5, output: 10 }],
  [/^gpt-6\.1-terra$/, { fresh: 1, cached: 0.05, written: 1.25, output: 5 }],
  [/^gpt-6-luna$/, { fresh: 0.1, cached: 0.01, written: 0.125, output: 0.5 }],

  [/^gemini-2\.5-pro$/, { fresh: 1.25, cached: 0.125, written: 0, output: 10 }],
  [/^gemini-2\.5-flash$/, { fresh: 0.3, cached: 0.03, written: 0, output: 2.5 }],
  [/^gemini-3(\.1)?-pro-preview$/, { fresh: 2, cached: 0.2, written: 0, output: 12 }],
  [/^gemini-3-flash-preview$/, { fresh: 0.5, cached: 0.05, written: 0, output: 3 }],
  [/^gemini-3\.5-flash$/, { fresh: 1.5, cached: 0.15, written: 0, output: 9 }],
  [/^gemini-3\.[678]-flash$/, { fresh: 0.75, cached: 0.075, written: 0, output: 3.75 }],
  [/^gemini-4-argon$/, { fresh: 2, cached: 0.1, written: 0, output: 10 }],
]

/** What the tokens would cost without a subscription. Undefined for a model whose price is not known. */
export function costInUsd(model: string, tokens: PricedTokens): number | undefined {
  const name = model.replace(/-\d{8}$/, '')
  const price = PRICES.find(([models]) => models.test(name))?.[1]
  if (!price) return undefined
  const { fresh, cached, written, writtenForAnHour = 0, output } = tokens
  return (
    (fresh * price.fresh +
      cached * price.cached +
      written * price.written +
      writtenForAnHour * price.fresh * 2 +
      output * price.output) /
    1_000_000
  )
}
