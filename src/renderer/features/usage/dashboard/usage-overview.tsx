/*
 * Lays out the overview tab: totals, daily intensity and token mix over all agents, then a card
 * for each provider. The upper part needs a readable history, while the cards appear without one
 * because they can still show limits. The installed status only changes how a card and the count
 * present a provider, and removes none from the list.
 */
import { LAUNCH_AGENTS, launchAgentKind } from '../../../../domain/agents/launch-agents'
import { usageNumber } from '../../../../domain/usage/usage-number'
import type { UsageSnapshot, UsageSummary } from '../../../../domain/usage/usage-records'
import { activeLocale } from '../../../../locales/i18n'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useInstalledAgentStatus } from '../../agents/launch/installed-agents'
import { UsageHeatmap } from './usage-heatmap'
import { UsageProviderCard } from './usage-provider-card'
import { UsageSection, UsageStats } from './usage-section'
import { formatCompactNumber, formatCost, usageUpdatedText } from './usage-texts'
import { UsageTokenMix } from './usage-token-mix'

interface UsageOverviewProps {
  snapshot: UsageSnapshot
  /** Over all agents. */
  summary: UsageSummary
}

export function UsageOverview({ snapshot, summary }: UsageOverviewProps) {
  const { t } = useTranslator()
  const { historyAvailable, updatedAtUnixMs, daily, providers } = snapshot
  // Compared with false on purpose: an agent whose status is not known yet is not taken as gone
  // and counts as installed.
  const status = useInstalledAgentStatus()
  // Of these only transcripts are left.
  const gone = LAUNCH_AGENTS.filter(agent => status[agent] === false).map(launchAgentKind)
  const installed = providers.filter(({ kind }) => !gone.includes(kind))
  // The cached tokens are treated as a part of the input. With 200 input and 150 cached, the cache
  // share is 75% and the new input is 50.
  const input = usageNumber(summary.inputTokens)
  const cached = usageNumber(summary.cachedInputTokens)
  // A day that is listed with zero tokens is not an active one.
  const activeDays = daily.filter(({ totalTokens }) => usageNumber(totalTokens) > 0).length

  // Without input the cache share reads as not available, which avoids a division by zero. New
  // input is held at 0 in case more is cached than came in. The test for an installed card
  // compares object identity, which works because the installed list is filtered from the same
  // array.
  return (
    <>
      {historyAvailable && (
        <>
          <UsageSection
            title={t('agents.usage.overviewTitle')}
            subtitle={usageUpdatedText(updatedAtUnixMs, summary.hasPartialCost)}
          >
            <UsageStats
              stats={[
                { label: t('agents.usage.totalTokens'), value: formatCompactNumber(summary.totalTokens) },
                { label: t('agents.usage.apiCost'), value: formatCost(summary) },
                { label: t('agents.usage.activeDays'), value: activeDays.toLocaleString(activeLocale()) },
                {
                  label: t('agents.usage.cacheShare'),
                  value: input > 0 ? percentText(cached / input) : t('agents.usage.notAvailable'),
                },
              ]}
            />
          </UsageSection>
          <div className="usage-columns">
            <UsageHeatmap daily={daily} />
            <UsageTokenMix
              newInput={Math.max(0, input - cached)}
              cachedInput={cached}
              output={usageNumber(summary.outputTokens)}
              reasoning={usageNumber(summary.reasoningOutputTokens)}
            />
          </div>
        </>
      )}
      <UsageSection
        title={t('agents.usage.providers')}
        subtitle={t('agents.usage.providersInstalled', { count: installed.length })}
      >
        <div className="usage-providers">
          {providers.map(provider => (
            <UsageProviderCard
              key={provider.kind}
              provider={provider}
              isInstalled={installed.includes(provider)}
            />
          ))}
        </div>
      </UsageSection>
    </>
  )
}
