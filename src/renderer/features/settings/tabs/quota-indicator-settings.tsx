/*
 * Edits the four preferences of the quota indicator and previews the result with the same chips
 * component. The quota store supplies the snapshot, the current time and the last error, and a
 * fresh reading is requested on mount and whenever the connected service changes. Providers found
 * in the snapshot feed both the list of agents and the preview. Where they yield nothing to show,
 * made-up samples take their place.
 */
import { useEffect } from 'react'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import { AUTO_QUOTA_AGENT, QUOTA_PERIODS, type QuotaPeriod } from '../../../../domain/usage/quota-choice'
import {
  type QuotaSelection,
  quotaProviders,
  quotaWindowView,
  selectQuotaIndicators,
  WEEK_MINUTES,
} from '../../../../domain/usage/usage-quota'
import { t } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { connectedServiceId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { QuotaChips } from '../../usage/quota/quota-chips'
import { quotaStore, readQuota } from '../../usage/quota/quota-store'
import { usePreference } from '../edit-preferences'
import { ChoiceField, useSettingLabel } from '../rows/setting-fields'
import { SwitchRow } from '../rows/setting-rows'
import './quota-indicator-settings.css'

/** Always offered, whether the machine has them or not. */
const OFFERED_AGENTS = ['claude', 'codex', 'agy']

/** What the status bar tells of the agents' limits. */
export function QuotaIndicatorSettings() {
  const { t } = useTranslator()
  const serviceId = useShell(connectedServiceId)
  // The time comes from the store along with the snapshot, so that limits and sample reset times
  // are reckoned from one moment. The error is shown below only while a service is connected;
  // otherwise the help text stands there.
  const { snapshot, now, error } = quotaStore.use(state => state)
  const visible = usePreference('quotaIndicatorVisible')
  const agent = usePreference('quotaIndicatorAgent')
  const periods = usePreference('quotaIndicatorPeriods')
  const value = usePreference('quotaIndicatorValue')
  // Hiding the indicator only locks the other fields. Their values are kept, and count again once
  // it is shown.
  const disabled = !visible.value

  // biome-ignore lint/correctness/useExhaustiveDependencies: another machine has other limits
  useEffect(() => void readQuota(), [serviceId])

  const providers = quotaProviders(snapshot, now)
  // The set drops duplicates and keeps the order of insertion. The chosen agent is added last, so
  // that the field can still show it when no provider of that kind is present: with no providers
  // and 'codex' chosen, the list is claude, codex, agy.
  const kinds = new Set([...OFFERED_AGENTS, ...providers.map(({ kind }) => kind), agent.value])
  // The automatic choice gets in when it is the chosen value. It is no agent, and has its own
  // entry with its own label at the head of the list.
  kinds.delete(AUTO_QUOTA_AGENT)
  const agents = [
    { value: AUTO_QUOTA_AGENT, label: t('agents.quota.settings.closest') },
    ...[...kinds].map(kind => ({ value: kind, label: agentDisplayName(kind) })),
  ]
  const values = (['used', 'remaining'] as const).map(value => ({
    value,
    label: t(`agents.quota.settings.values.${value}`),
  }))
  const selections = selectQuotaIndicators(providers, agent.value, periods.value)

  return (
    <>
      <SwitchRow id="customization.quota-indicator" {...visible} />
      <ChoiceField id="customization.quota-agent" options={agents} disabled={disabled} {...agent} />
      <PeriodField chosen={periods.value} disabled={disabled} onChange={periods.onChange} />
      <ChoiceField id="customization.quota-value" options={values} disabled={disabled} {...value} />
      {visible.value && (
        <div className="quota-preview">
          <span>{t('agents.quota.settings.preview')}</span>
          <QuotaChips
            selections={selections.length > 0 ? selections : sampleSelections(periods.value, now)}
            value={value.value}
          />
        </div>
      )}
      <p className="quota-settings-help">
        {(serviceId !== null && error) || t('agents.quota.settings.help')}
      </p>
    </>
  )
}

interface PeriodFieldProps {
  chosen: readonly QuotaPeriod[]
  disabled: boolean
  onChange: (periods: QuotaPeriod[]) => void
}

/** The last chosen one cannot be taken away. */
function PeriodField({ chosen, disabled, onChange }: PeriodFieldProps) {
  const { t } = useTranslator()
  // A period stays when exactly one of two things holds: it was chosen, or it is the toggled one.
  // With session and week chosen, toggling week leaves session, and toggling model gives all
  // three. Filtering QUOTA_PERIODS keeps its order, whatever order they were ticked in.
  const toggle = (toggled: QuotaPeriod) =>
    onChange(QUOTA_PERIODS.filter(period => chosen.includes(period) !== (period === toggled)))

  return (
    <fieldset className="field quota-periods" data-setting-id="customization.quota-periods">
      <legend>{useSettingLabel('customization.quota-periods')}</legend>
      {QUOTA_PERIODS.map(period => (
        <label key={period}>
          <input
            type="checkbox"
            checked={chosen.includes(period)}
            disabled={disabled || (chosen.length === 1 && chosen[0] === period)}
            onChange={() => toggle(period)}
          />
          {t(`agents.quota.settings.periods.${period}`)}
        </label>
      ))}
    </fieldset>
  )
}

/** For who has no limits yet, so that the choices can be judged. */
function sampleSelections(periods: readonly QuotaPeriod[], now: number): QuotaSelection[] {
  // The keys have to cover each QuotaPeriod, as the lookup below goes by period. The session
  // sample is a window of 300 minutes, or five hours, that resets in two.
  const samples = {
    session: { windowMinutes: 300, usedPercent: 24, hours: 2, scopeLabel: '' },
    week: { windowMinutes: WEEK_MINUTES, usedPercent: 41, hours: 80, scopeLabel: '' },
    model: {
      windowMinutes: WEEK_MINUTES,
      usedPercent: 18,
      hours: 80,
      scopeLabel: t('agents.quota.settings.sampleModel'),
    },
  }
  return periods.map(period => {
    // The hours serve only to reckon the reset time and are kept out of what quotaWindowView
    // receives. For the session sample that is 2 × 3,600,000, so 7,200,000 milliseconds after now,
    // passed as a string.
    const { hours, ...window } = samples[period]
    const resetsAtUnixMs = String(now + hours * 60 * 60_000)
    return { kind: 'claude', window: quotaWindowView({ ...window, resetsAtUnixMs }, now) }
  })
}
