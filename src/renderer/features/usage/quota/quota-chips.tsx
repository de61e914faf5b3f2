/*
 * Draws the selected limits as a row of short chips, or one chip with a gauge when nothing is
 * selected. Each chip joins a badge, a percentage in the sense that `value` asks for, and the time
 * to the reset if that is known. The wording and the rounding come from quota-texts.
 */
import { Gauge } from 'lucide-react'
import type { QuotaSelection } from '../../../../domain/usage/usage-quota'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import {
  formatQuotaDuration,
  type QuotaValue,
  quotaDisplayPercent,
  quotaWindowBadge,
  quotaWindowLabel,
} from './quota-texts'
import './quota-chips.css'

interface QuotaChipsProps {
  selections: readonly QuotaSelection[]
  value: QuotaValue
}

/** The limits in a few characters each. Those of one agent share its icon. */
export function QuotaChips({ selections, value }: QuotaChipsProps) {
  const { t } = useTranslator()
  if (selections.length === 0) {
    return (
      <span className="quota-chip">
        <Gauge />
        {t('agents.quota.button')}
      </span>
    )
  }

  // The icon is drawn where the kind differs from the entry before, so selections of one agent
  // have to be neighbours: kinds A, A, B give icons on the first and third chip. Before index 0
  // there is nothing, so the first chip has one too.
  return selections.map(({ kind, window }, index) => (
    <span key={`${kind} ${window.key}`} className={`quota-chip is-${window.tone}`}>
      {kind !== selections[index - 1]?.kind && <AgentKindIcon kind={kind} compact />}
      <span className="quota-badge" title={quotaWindowLabel(window)}>
        {quotaWindowBadge(window)}
      </span>
      <b>{percentText(quotaDisplayPercent(window, value) / 100)}</b>
      {window.resetsInMs !== null && (
        <small title={t('agents.quota.resetsInTitle')}>{formatQuotaDuration(window.resetsInMs)}</small>
      )}
    </span>
  ))
}
