/*
 * Lists the limits of each agent in a popover, with a header that tells their age and can refresh
 * them. It renders from `quotaStore` alone: a refresh goes through `readQuota`, which writes to
 * the store, and the store renders the popover again. Each limit becomes a row with a meter, a
 * marker for even pace, a percentage and a line of details.
 */
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import { type QuotaWindowView, quotaProviders, quotaUpdatedAt } from '../../../../domain/usage/usage-quota'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { Meter } from '../../../kit/look/meter'
import { RefreshButton } from '../../../kit/look/refresh-button'
import { AnchoredPopover } from '../../../kit/popups/anchored-popover'
import { quotaStore, readQuota } from './quota-store'
import {
  formatQuotaDuration,
  formatQuotaOutlook,
  formatQuotaPace,
  formatQuotaPercent,
  formatQuotaUpdated,
  type QuotaValue,
  quotaDisplayPercent,
  quotaMarkerTitle,
  quotaWindowLabel,
} from './quota-texts'
import './quota-popover.css'

interface QuotaPopoverProps {
  anchor: DOMRect
  value: QuotaValue
  onClose: () => void
}

/** Every limit of every agent on the machine. */
export function QuotaPopover({ anchor, value, onClose }: QuotaPopoverProps) {
  const { t } = useTranslator()
  const { snapshot, reading, error, now } = quotaStore.use(state => state)
  const providers = quotaProviders(snapshot, now)
  // The age is counted to the `now` of the store, not to the clock, so it agrees with the windows
  // computed from the same moment. It moves on when a read ends, since that is when the store sets
  // `now`.
  const updated = formatQuotaUpdated(quotaUpdatedAt(snapshot), now)

  // An error takes the place of the note about empty or loading limits, but the agents below it
  // stay: a failed read leaves the earlier snapshot in the store. The refresh button turns for a
  // background read too, because `reading` stands for whichever read is under way. Its own read
  // passes 'limits' where the timed ones use the default 'cached'.
  return (
    <AnchoredPopover
      anchor={anchor}
      width={340}
      label={t('agents.quota.label')}
      className="quota-popover"
      onClose={onClose}
    >
      <header>
        <strong>{t('agents.quota.header', { updated })}</strong>
        <RefreshButton
          label={t('common.actions.refresh')}
          refreshing={reading !== null}
          onRefresh={() => void readQuota('limits')}
        />
      </header>
      {error ? (
        <p className="quota-error" role="alert">
          {error}
        </p>
      ) : (
        providers.length === 0 && (
          <p className="quota-note">{t(snapshot ? 'agents.quota.empty' : 'agents.quota.loading')}</p>
        )
      )}
      {providers.map(({ kind, windows }) => (
        <section key={kind}>
          <h3>
            <AgentKindIcon kind={kind} compact />
            {agentDisplayName(kind)}
          </h3>
          {windows.map(window => (
            <QuotaWindowRow key={window.key} window={window} value={value} />
          ))}
        </section>
      ))}
      {providers.length > 0 && (
        <footer className="quota-note">
          <i className="quota-pace-marker" />
          <span>{t('agents.quota.evenPaceLegend')}</span>
        </footer>
      )}
    </AnchoredPopover>
  )
}

/**
 * The meter is filled by the used share whatever `value` says, and only the number follows the
 * preference. With 35 percent used and 'remaining' chosen, the bar stands at 35 and the text says
 * 65%. The marker sits at the elapsed share of the window on the same scale, so a bar that ends
 * left of it means use below an even pace.
 */
function QuotaWindowRow({ window, value }: { window: QuotaWindowView; value: QuotaValue }) {
  const { t } = useTranslator()
  const { usedPercent, elapsedPercent, paceDelta, resetsInMs, tone } = window
  const label = quotaWindowLabel(window)
  // Entries without anything to say are false or null, and are filtered out before joining, so no
  // separator is left dangling. The first one is a text in either case, which keeps the line from
  // being empty.
  const details = [
    resetsInMs === null
      ? t('agents.quota.resetUnavailable')
      : t('agents.quota.resetsIn', { duration: formatQuotaDuration(resetsInMs) }),
    paceDelta !== null && formatQuotaPace(paceDelta),
    formatQuotaOutlook(window),
  ]

  return (
    <div className="quota-window">
      <span title={label}>{label}</span>
      <span className="quota-meter">
        <Meter
          label={t('agents.quota.windowUsed', { window: label })}
          percent={usedPercent}
          tone={tone === 'ok' ? undefined : tone}
        />
        {elapsedPercent !== null && (
          <i
            className="quota-pace-marker"
            title={quotaMarkerTitle(window)}
            style={{ left: `${elapsedPercent}%` }}
          />
        )}
      </span>
      <span title={formatQuotaPercent(window, value)}>
        {percentText(quotaDisplayPercent(window, value) / 100)}
        {value === 'remaining' && <small> {t('agents.quota.left')}</small>}
      </span>
      <small>{details.filter(Boolean).join(' · ')}</small>
    </div>
  )
}
