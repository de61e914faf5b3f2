/*
 * Draws a labelled bar whose filled part is as wide as the given percentage.
 */
import { classNames } from './class-names'
import './meter.css'

interface MeterProps {
  label: string
  percent: number
  tone?: 'ahead' | 'critical'
}

/** How much of something is used. */
export function Meter({ label, percent, tone }: MeterProps) {
  // 130 fills the bar and -5 leaves it empty. Only the announced value is rounded.
  const share = Math.min(100, Math.max(0, percent))

  return (
    <div
      className={classNames('meter', { 'is-ahead': tone === 'ahead', 'is-critical': tone === 'critical' })}
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(share)}
    >
      <i style={{ width: `${share}%` }} />
    </div>
  )
}
