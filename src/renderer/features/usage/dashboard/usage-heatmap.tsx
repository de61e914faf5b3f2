/*
 * Draws one cell for each of the latest days, tinted by its tokens in proportion to the busiest
 * day.
 */
import { latestDays } from '../../../../domain/usage/local-days'
import { usageNumber } from '../../../../domain/usage/usage-number'
import type { UsageDay } from '../../../../domain/usage/usage-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { UsageSection } from './usage-section'
import { formatCompactNumber } from './usage-texts'

const SHOWN_DAYS = 42

/** The last six weeks, whatever the range. */
export function UsageHeatmap({ daily }: { daily: readonly UsageDay[] }) {
  const { t } = useTranslator()
  const tokens = new Map(daily.map(({ day, totalTokens }) => [day, usageNumber(totalTokens)]))
  // At least 1, so that a history without tokens does not divide by zero. It is taken over all
  // days passed in, including those outside the shown weeks.
  const most = Math.max(1, ...tokens.values())
  // The calendar decides which cells exist, and a day without a record counts as 0.
  const days = latestDays(Date.now(), SHOWN_DAYS).map(({ key }) => ({ key, tokens: tokens.get(key) ?? 0 }))

  // The busiest day gets an intensity of 78%, and one with half its tokens gets 39%.
  return (
    <UsageSection
      title={t('agents.usage.dailyIntensity')}
      subtitle={t('agents.usage.dailyIntensitySubtitle')}
    >
      <div className="usage-heatmap">
        {days.map(({ key, tokens }) => (
          <i
            key={key}
            title={`${key}: ${formatCompactNumber(tokens)}`}
            style={{ '--intensity': `${(tokens / most) * 78}%` }}
          />
        ))}
      </div>
      <p className="usage-heatmap-legend">
        <span>{days[0]!.key.slice(5)}</span>
        <span>{t('agents.usage.lessMore')}</span>
        <span>{days.at(-1)!.key.slice(5)}</span>
      </p>
    </UsageSection>
  )
}
