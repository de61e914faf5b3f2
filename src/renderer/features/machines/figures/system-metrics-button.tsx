import { Cpu } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { systemMetrics } from './system-metrics'

const SystemDetailsPopover = lazy(async () => ({
  default: (await import('./system-details-popover')).SystemDetailsPopover,
}))

/** The load of the shown machine in the status bar. */
export function SystemMetricsButton() {
  const { t } = useTranslator()
  const metrics = systemMetrics.use(state => state.metrics)
  const [anchor, setAnchor] = useState<DOMRect | null>(null)
  const percent = (value: number | undefined) => (value === undefined ? '—' : percentText(value / 100))

  return (
    <>
      <button
        type="button"
        className="system-metrics-button"
        title={t('agents.system.title')}
        aria-haspopup="dialog"
        aria-expanded={anchor !== null}
        onClick={({ currentTarget }) => setAnchor(anchor ? null : currentTarget.getBoundingClientRect())}
      >
        <Cpu />
        <span>
          {t('agents.system.button', {
            cpu: percent(metrics?.cpuUsagePercent),
            ram: percent(metrics?.memoryUsagePercent),
          })}
        </span>
      </button>
      {anchor && (
        <Suspense>
          <SystemDetailsPopover anchor={anchor} onClose={() => setAnchor(null)} />
        </Suspense>
      )}
    </>
  )
}
