/*
 * Splits the tokens into four categories and draws them as a proportional bar with a legend.
 */
import { useTranslator } from '../../../kit/localization/use-translator'
import { UsageSection } from './usage-section'
import { formatCompactNumber } from './usage-texts'

interface UsageTokenMixProps {
  newInput: number
  cachedInput: number
  /** With the reasoning. */
  output: number
  reasoning: number
}

/** What the tokens were, each counted once. */
export function UsageTokenMix({ newInput, cachedInput, output, reasoning }: UsageTokenMixProps) {
  const { t } = useTranslator()
  // Reasoning is taken out of the output so that it is not counted twice: 500 output with 200
  // reasoning gives 300 and 200. The result is held at 0 if reasoning exceeds output.
  const tokens = { newInput, cachedInput, output: Math.max(0, output - reasoning), reasoning }
  // At least 1, so that without tokens each share is 0 and not NaN.
  const total = Math.max(1, tokens.newInput + tokens.cachedInput + tokens.output + tokens.reasoning)
  const categories = (['newInput', 'cachedInput', 'output', 'reasoning'] as const).map(name => ({
    name,
    share: tokens[name] / total,
    text: t('agents.usage.mixValue', {
      label: t(`agents.usage.mix.${name}`),
      value: formatCompactNumber(tokens[name]),
    }),
  }))

  // Categories without tokens are left out of the bar but stay in the legend.
  return (
    <UsageSection title={t('agents.usage.tokenMix')} subtitle={t('agents.usage.tokenMixSubtitle')}>
      <div className="usage-mix-bar">
        {categories
          .filter(({ share }) => share > 0)
          .map(({ name, share, text }) => (
            <i key={name} data-mix={name} title={text} style={{ width: `${share * 100}%` }} />
          ))}
      </div>
      <ul className="usage-mix-legend">
        {categories.map(({ name, text }) => (
          <li key={name}>
            <i data-mix={name} />
            {text}
          </li>
        ))}
      </ul>
    </UsageSection>
  )
}
