import { expect, test } from 'vitest'
import { costInUsd } from './model-prices'

// What the real Claude Code and Pi say that the same answer has cost.
test.for([
  ['claude-opus-5-6', 0.000548],
  ['claude-sonnet-5-6', 0.000274],
  ['claude-haiku-4-5-20251001', 0.000139],
  ['claude-haiku-5-5', 0.0000139],
  ['claude-fable-5', 0.00139],
  ['claude-opus-4-7', 0.000695],
  ['claude-opus-9', undefined],
  ['gpt-5.6-nova', undefined],
] as const)('an answer of %s costs %s', ([model, cost]) => {
  const found = costInUsd(model, { fresh: 100, cached: 40, written: 0, output: 7 })
  if (cost === undefined) expect(found).toBeUndefined()
  else expect(found).toBeCloseTo(cost, 8)
})
