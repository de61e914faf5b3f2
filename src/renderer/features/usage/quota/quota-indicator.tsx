/*
 * Puts the limits into the status bar as a button that opens the full list. The user's preferences
 * and the snapshot in `quotaStore` go through `selectQuotaIndicators`, and the result feeds both
 * the chips and the spoken label. While the button is mounted and the launch phase is 'hidden', it
 * also keeps that snapshot fresh.
 */
import { lazy, useEffect } from 'react'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import {
  type QuotaSelection,
  quotaProviders,
  selectQuotaIndicators,
} from '../../../../domain/usage/usage-quota'
import { t } from '../../../../locales/i18n'
import { inSentence } from '../../../kit/localization/in-sentence'
import { useTranslator } from '../../../kit/localization/use-translator'
import { PopoverButton } from '../../../kit/popups/popover-button'
import { connectedServiceId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { QuotaChips } from './quota-chips'
import { keepQuotaFresh, quotaStore, readQuota } from './quota-store'
import { formatQuotaPercent, type QuotaValue, quotaWindowLabel } from './quota-texts'
import './quota-indicator.css'

/**
 * `lazy` wants a module with a default export, so the named one is wrapped. The popover's code is
 * loaded when it is first rendered.
 */
const QuotaPopover = lazy(async () => ({ default: (await import('./quota-popover')).QuotaPopover }))

/** What is left of the agents' limits, in the status bar of a user who wants to see it. */
export function QuotaIndicator() {
  const isVisible = useShell(({ preferences }) => preferences.quotaIndicatorVisible)
  const serviceId = useShell(connectedServiceId)
  // The key mounts a new button when the service changes. Its effect then runs again and reads for
  // the new service at once, although `serviceId` is not among the effect's dependencies.
  return isVisible && <IndicatorButton key={serviceId} serviceId={serviceId} />
}

function IndicatorButton({ serviceId }: { serviceId: string | null }) {
  useTranslator()
  const { quotaIndicatorAgent, quotaIndicatorPeriods, quotaIndicatorValue } = useShell(
    ({ preferences }) => preferences,
  )
  const isCovered = useShell(({ launchPhase }) => launchPhase !== 'hidden')
  const { snapshot, now } = quotaStore.use(state => state)
  const selections = selectQuotaIndicators(
    quotaProviders(snapshot, now),
    quotaIndicatorAgent,
    quotaIndicatorPeriods,
  )
  const label = indicatorLabel(selections, quotaIndicatorValue)

  useEffect(() => {
    // The machine reads all transcripts for it, and first has to open the terminals.
    if (isCovered) return
    // The timer of `keepQuotaFresh` first fires after a whole interval, so the first read is
    // started here. The function returned below stops the timer and its listeners on unmount, or
    // when the launch phase covers the window again.
    void readQuota()
    return keepQuotaFresh()
  }, [isCovered])

  return (
    <PopoverButton
      className="quota-indicator"
      title={label}
      label={label}
      disabled={serviceId === null}
      onOpen={readQuota}
      popover={place => <QuotaPopover {...place} value={quotaIndicatorValue} />}
    >
      <QuotaChips selections={selections} value={quotaIndicatorValue} />
    </PopoverButton>
  )
}

function indicatorLabel(selections: readonly QuotaSelection[], value: QuotaValue): string {
  if (selections.length === 0) return t('agents.quota.label')
  const items = selections.map(({ kind, window }) => {
    const label = quotaWindowLabel(window)
    // A scoped label carries the name of a model, so it goes in unchanged. Only a plain one, such
    // as "Week", is adapted to the middle of a sentence.
    return t('agents.quota.item', {
      agent: agentDisplayName(kind),
      window: window.scopeLabel === null ? inSentence(label) : label,
      value: formatQuotaPercent(window, value),
    })
  })
  return t('agents.quota.labelWithItems', { items: items.join(', ') })
}
