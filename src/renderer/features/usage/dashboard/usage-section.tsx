/*
 * Provides the common frame of the usage views: a section with title and subtitle, and a list of
 * labelled figures.
 */
import type { ReactNode } from 'react'

interface UsageSectionProps {
  title: string
  subtitle: string
  children: ReactNode
}

export function UsageSection({ title, subtitle, children }: UsageSectionProps) {
  return (
    <section className="usage-section">
      <h4>{title}</h4>
      <p>{subtitle}</p>
      {children}
    </section>
  )
}

/** Figures side by side, each above what it counts. */
export function UsageStats({ stats }: { stats: readonly { label: string; value: string }[] }) {
  // The label is the React key, so two figures in one list must not share it.
  return (
    <dl className="usage-stats">
      {stats.map(({ label, value }) => (
        <div key={label} className="usage-stat">
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}
