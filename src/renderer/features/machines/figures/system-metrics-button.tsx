/*
 * Shows processor and memory load from the systemMetrics store and opens the detailed popover on a
 * press. It reads nothing from the machine itself.
 */
import { Cpu } from 'lucide-react'
import { lazy } from 'react'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { PopoverButton } from '../../../kit/popups/popover-button'
import { systemMetrics } from './system-metrics'

/**
 * lazy needs a module with a default export, so the named one is wrapped. The popover's code is
 * loaded when it is first rendered.
 */
const SystemDetailsPopover = lazy(async () => ({
  default: (await import('./system-details-popover')).SystemDetailsPopover,
}))

/** The load of the shown machine in the status bar. */
export function SystemMetricsButton() {
  const { t } = useTranslator()
  const metrics = systemMetrics.use(state => state.metrics)
  // Compares with undefined, because a load of 0 is a real value and must not turn into the dash
  // for unknown metrics.
  const percent = (value: number | undefined) => (value === undefined ? '—' : percentText(value / 100))

  return (
    <PopoverButton
      className="system-metrics-button"
      title={t('agents.system.title')}
      popover={place => <SystemDetailsPopover {...place} />}
    >
      <Cpu />
      <span>
        {t('agents.system.button', {
          cpu: percent(metrics?.cpuUsagePercent),
          ram: percent(metrics?.memoryUsagePercent),
        })}
      </span>
    </PopoverButton>
  )
}
