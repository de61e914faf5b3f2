/*
 * Renders the card of one agent, with its totals and a row for each limit window. The first window
 * is also drawn as a ring in the header, so the order of the windows decides which limit stands
 * out. Ring and rows take their numbers from one helper, so they agree on what remains and on its
 * tone.
 */
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import { quotaWindowView } from '../../../../domain/usage/usage-quota'
import type { QuotaWindow, UsageProvider } from '../../../../domain/usage/usage-records'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { Meter } from '../../../kit/look/meter'
import {
  emptyLimitsMessage,
  formatCompactNumber,
  formatCost,
  formatLimitReset,
  limitWindowText,
  usageProviderSubtitle,
} from './usage-texts'

interface UsageProviderCardProps {
  provider: UsageProvider
  isInstalled: boolean
}

/** One agent of the machine: what it has used, and what is left of its limits. */
export function UsageProviderCard({ provider, isInstalled }: UsageProviderCardProps) {
  const { t } = useTranslator()
  const { kind, summary, limitWindows } = provider
  // For an agent that is not installed, the subtitle says that the figures come from transcripts.
  const subtitle = isInstalled ? usageProviderSubtitle(provider, summary) : t('agents.usage.transcriptUsage')
  // Undefined for an empty list, in which case the ring is left out and a note takes the place of
  // the rows.
  const [firstWindow] = limitWindows

  // The key joins length and scope, since two windows may last equally long and differ only in
  // scope.
  return (
    <article className="usage-provider">
      <header>
        <AgentKindIcon kind={kind} />
        <div>
          <strong>{agentDisplayName(kind)}</strong>
          <small title={subtitle}>{subtitle}</small>
        </div>
        {firstWindow && <UsageLimitRing window={firstWindow} />}
      </header>
      {summary && (
        <p className="usage-provider-figures">
          <span>{t('agents.usage.tokens', { value: formatCompactNumber(summary.totalTokens) })}</span>
          <span>{t('agents.usage.sessions', { value: formatCompactNumber(summary.sessions) })}</span>
          <span>{formatCost(summary)}</span>
        </p>
      )}
      {limitWindows.map(window => (
        <UsageLimitWindowRow key={`${window.windowMinutes} ${window.scopeLabel}`} window={window} />
      ))}
      {!firstWindow && <p className="usage-provider-note">{emptyLimitsMessage(kind)}</p>}
    </article>
  )
}

function UsageLimitRing({ window }: { window: QuotaWindow }) {
  const { t } = useTranslator()
  const { remaining, tone } = stateOf(window)
  const percent = Math.round(remaining)

  // The path length is set to 100, so the dash can be given directly in percent. With 62.4
  // remaining, the arc covers 62.4 of 100 and the text says 62%. The gap of 100 is long enough
  // that no second dash begins.
  return (
    <span
      className={`usage-ring is-${tone}`}
      role="img"
      aria-label={t('agents.usage.limitRing', { window: limitWindowText(window), percent })}
    >
      <svg viewBox="0 0 36 36" aria-hidden="true">
        <circle cx="18" cy="18" r="16" />
        <circle cx="18" cy="18" r="16" pathLength="100" strokeDasharray={`${remaining} 100`} />
      </svg>
      <b>{percentText(percent / 100)}</b>
      <i>{t('agents.usage.left')}</i>
    </span>
  )
}

function UsageLimitWindowRow({ window }: { window: QuotaWindow }) {
  const { t } = useTranslator()
  const label = limitWindowText(window)
  // The meter gets no tone for 'ok' and so keeps its default look. It takes the unrounded value,
  // while the text beside it is rounded.
  const { remaining, tone } = stateOf(window)

  return (
    <div className="usage-limit">
      <span>{label}</span>
      <span>{t('agents.usage.percentLeft', { percent: Math.round(remaining) })}</span>
      <Meter
        label={t('agents.usage.windowRemaining', { window: label })}
        percent={remaining}
        tone={tone === 'ok' ? undefined : tone}
      />
      <small>{formatLimitReset(window.resetsAtUnixMs)}</small>
    </div>
  )
}

/**
 * Reads the clock at each call, so the result can change between renders of the same window. A
 * window with 37.6 percent used has 62.4 remaining. Nothing is clamped here, so the result lies
 * within 0 to 100 only if the used percent does.
 */
function stateOf(window: QuotaWindow) {
  const { usedPercent, tone } = quotaWindowView(window, Date.now())
  return { remaining: 100 - usedPercent, tone }
}
