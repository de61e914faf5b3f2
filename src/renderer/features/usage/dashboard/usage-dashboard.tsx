/*
 * Draws the usage page: a header with the range and a refresh button, and under it the figures of
 * the connected machine. The range is kept by the outer component, while the figures sit in a
 * shared store that the machine's view fills when it mounts and clears when it goes. Tabs switch
 * between the overview and single agents within the same snapshot, so they cause no load.
 */
import { LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { agentDisplayName } from '../../../../domain/agents/agent-catalog'
import { isUsageHistoryPending } from '../../../../domain/usage/usage-quota'
import {
  USAGE_RANGE_DAYS,
  type UsageRangeDays,
  type UsageSnapshot,
} from '../../../../domain/usage/usage-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { RefreshButton } from '../../../kit/look/refresh-button'
import { WordTabs } from '../../../kit/look/word-tabs'
import { AppSelect } from '../../../kit/popups/app-select'
import { connectedServiceId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { useMachineName } from '../../../model/state/use-machine-name'
import { UsageOverview } from './usage-overview'
import { UsageProviderDetail } from './usage-provider-detail'
import { forgetUsage, loadUsage, usageStore } from './usage-store'
import './usage-dashboard.css'

const OVERVIEW = 'overview'

/** Where the tokens of the machine's agents went, and what is left of their limits. */
export function UsageDashboard() {
  const { t } = useTranslator()
  const serviceId = useShell(connectedServiceId)
  const [rangeDays, setRangeDays] = useState<UsageRangeDays>(30)
  const isLoading = usageStore.use(({ loading }) => loading !== null)
  const ranges = USAGE_RANGE_DAYS.map(value => ({ value, label: t(`agents.usage.ranges.days${value}`) }))

  // The button asks for a 'full' refresh, while a change of range reloads through the effect in
  // MachineUsage with the default 'cached'. The key remounts MachineUsage for another service,
  // which returns to the overview tab and empties the store. React runs the old cleanup before the
  // new effects, so the new load is not wiped.
  return (
    <div className="usage-dashboard">
      <header>
        <div>
          <h3>{t('agents.usage.title')}</h3>
          <p>{t('agents.usage.description')}</p>
        </div>
        <AppSelect
          ariaLabel={t('agents.usage.range')}
          options={ranges}
          value={rangeDays}
          onChange={setRangeDays}
        />
        <RefreshButton
          label={t('agents.usage.refresh')}
          refreshing={isLoading}
          disabled={isLoading || serviceId === null}
          onRefresh={() => void loadUsage(rangeDays, 'full')}
        />
      </header>
      {serviceId === null ? (
        <p className="usage-message">{t('agents.usage.connectMachine')}</p>
      ) : (
        <MachineUsage key={serviceId} rangeDays={rangeDays} />
      )}
    </div>
  )
}

function MachineUsage({ rangeDays }: { rangeDays: UsageRangeDays }) {
  const { t } = useTranslator()
  const { snapshot, loading, error } = usageStore.use(state => state)
  const [view, setView] = useState(OVERVIEW)
  // An agent without a summary gets no tab, and before the first snapshot the overview is the only
  // one.
  const kinds = snapshot?.providers.filter(({ summary }) => summary).map(({ kind }) => kind) ?? []
  const nameOf = (view: string) => (view === OVERVIEW ? t('agents.usage.overview') : agentDisplayName(view))

  // The first effect only returns its cleanup, so the store is emptied on unmount. It is apart
  // from the load because a cleanup tied to the range would also wipe the shown figures at each
  // change of range.
  useEffect(() => forgetUsage, [])
  useEffect(() => void loadUsage(rangeDays), [rangeDays])

  // An error hides the figures, but the store still has them: they show again as soon as the next
  // load clears the error. The loading message appears here only if there is no earlier snapshot
  // to keep on screen.
  return (
    <>
      <WordTabs
        label={t('agents.usage.views')}
        tabs={[OVERVIEW, ...kinds].map(kind => ({ tab: kind, name: nameOf(kind) }))}
        shown={view}
        onShow={setView}
      />
      <div role="tabpanel" aria-label={nameOf(view)}>
        {error ? (
          <p className="usage-message is-error" role="alert">
            {error}
          </p>
        ) : (
          <>
            {snapshot === null && loading && <LoadingMessage appearsLate />}
            {snapshot && <SnapshotView snapshot={snapshot} view={view} />}
          </>
        )}
      </div>
    </>
  )
}

function SnapshotView({ snapshot, view }: { snapshot: UsageSnapshot; view: string }) {
  const { t } = useTranslator()
  const machine = useMachineName()
  const { historyAvailable, providers, scanError, summary } = snapshot
  // Checked before emptiness, so that a history still being read is not reported as no data.
  if (isUsageHistoryPending(snapshot)) return <LoadingMessage />

  // One provider is enough to count as not empty, even without a history. A scan error is shown
  // beside the figures and does not replace them. The chosen agent may be missing from a newer
  // snapshot, and then the detail view gets undefined.
  const isEmpty = !historyAvailable && providers.length === 0
  return (
    <>
      {isEmpty && <p className="usage-message">{t('agents.usage.noData', { machine })}</p>}
      {scanError && (
        <p className="usage-message is-error" role="alert">
          {scanError}
        </p>
      )}
      {view === OVERVIEW
        ? summary && !isEmpty && <UsageOverview snapshot={snapshot} summary={summary} />
        : summary && <UsageProviderDetail provider={providers.find(({ kind }) => kind === view)} />}
    </>
  )
}

function LoadingMessage({ appearsLate = false }: { appearsLate?: boolean }) {
  const { t } = useTranslator()

  return (
    <p className={classNames('usage-message', { 'appears-late': appearsLate })} role="status">
      <LoaderCircle className="spinner" />
      {t('agents.usage.loading')}
    </p>
  )
}
