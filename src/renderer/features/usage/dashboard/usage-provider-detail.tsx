/*
 * Renders the tab of a single agent: its totals, two breakdowns side by side by model and by
 * project, and a table of recent sessions. Everything is read from the one provider passed in, and
 * nothing is loaded or sorted here. The order in which rows and sessions arrive is therefore the
 * order on screen.
 */
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import type { UsageConversation, UsageProvider, UsageRow } from '../../../../domain/usage/usage-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { UsageSection, UsageStats } from './usage-section'
import { formatCompactNumber, formatCost, formatSessionTime } from './usage-texts'

/**
 * Applies to each breakdown separately. The sessions table is not cut.
 */
const SHOWN_ROWS = 8

/** Where the tokens of one agent went. It may have left the snapshot while it was looked at. */
export function UsageProviderDetail({ provider }: { provider: UsageProvider | undefined }) {
  const { t } = useTranslator()
  // Covers both a provider that is gone and one without a summary, so the code below can rely on
  // both.
  if (!provider?.summary) return <p className="usage-message">{t('agents.usage.noDetails')}</p>

  const { kind, summary, modelBreakdown, projectBreakdown, recentSessions } = provider
  const sessions = formatCompactNumber(summary.sessions)
  const events = formatCompactNumber(summary.events)

  return (
    <>
      <UsageSection
        title={t('agents.usage.providerUsage', { provider: agentDisplayName(kind) })}
        subtitle={t('agents.usage.transcriptUsage')}
      >
        <UsageStats
          stats={[
            { label: t('agents.usage.inputTokens'), value: formatCompactNumber(summary.inputTokens) },
            { label: t('agents.usage.outputTokens'), value: formatCompactNumber(summary.outputTokens) },
            { label: t('agents.usage.cachedInput'), value: formatCompactNumber(summary.cachedInputTokens) },
            { label: t('agents.usage.sessionsEvents'), value: `${sessions} / ${events}` },
            { label: t('agents.usage.apiCost'), value: formatCost(summary) },
          ]}
        />
      </UsageSection>
      <div className="usage-columns">
        <UsageBreakdown title={t('agents.usage.byModel')} rows={modelBreakdown} />
        <UsageBreakdown title={t('agents.usage.byProject')} rows={projectBreakdown} />
      </div>
      <UsageRecentSessions sessions={recentSessions} />
    </>
  )
}

/**
 * Names the first row as the top one and cuts the list after eight, so the rows must arrive with
 * the largest first.
 */
function UsageBreakdown({ title, rows }: { title: string; rows: readonly UsageRow[] }) {
  const { t } = useTranslator()
  // Undefined for an empty list, and then the subtitle says that there is no data.
  const [top] = rows
  const subtitle = top ? t('agents.usage.topRow', { label: top.label }) : t('agents.usage.noUsageData')

  // The key serves as React key and as tooltip, so it must be unique within the list. It tells
  // rows apart whose labels are equal.
  return (
    <UsageSection title={title} subtitle={subtitle}>
      <ul className="usage-breakdown">
        {rows.slice(0, SHOWN_ROWS).map(({ key, label, sessions, events, totalTokens }) => (
          <li key={key}>
            <span title={key}>{label}</span>
            <small>
              {t('agents.usage.breakdownCounts', {
                sessions: formatCompactNumber(sessions),
                events: formatCompactNumber(events),
              })}
            </small>
            <b>{formatCompactNumber(totalTokens)}</b>
          </li>
        ))}
      </ul>
    </UsageSection>
  )
}

function UsageRecentSessions({ sessions }: { sessions: readonly UsageConversation[] }) {
  const { t } = useTranslator()
  // The order must match that of the cells in the rows below, because nothing else ties a heading
  // to its cell. The constant type keeps the names literal, so the translation keys built from
  // them stay literal too.
  const columns = ['lastActive', 'project', 'model', 'events', 'input', 'output', 'total'] as const

  // An empty model name falls back to the text for an unknown model, while an empty project label
  // leaves its cell blank. Session ids are React keys and must not repeat.
  return (
    <UsageSection
      title={t('agents.usage.recentSessions')}
      subtitle={t('agents.usage.recentSessionsSubtitle')}
    >
      <div className="usage-sessions">
        <table>
          <thead>
            <tr>
              {columns.map(column => (
                <th key={column}>{t(`agents.usage.table.${column}`)}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {sessions.map(session => (
              <tr key={session.sessionId}>
                <td>{formatSessionTime(session.lastActiveAt)}</td>
                <td>{session.projectLabel}</td>
                <td>{session.model || t('agents.usage.unknownModel')}</td>
                <td>{formatCompactNumber(session.events)}</td>
                <td>{formatCompactNumber(session.inputTokens)}</td>
                <td>{formatCompactNumber(session.outputTokens)}</td>
                <td>{formatCompactNumber(session.totalTokens)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </UsageSection>
  )
}
