import type { ReactNode } from 'react'
import './management-heading.css'

interface ManagementHeadingProps {
  title: string
  description: string
  /** Buttons. */
  children?: ReactNode
}

/** Stands above what a tab of the dialog shows. */
export function ManagementHeading({ title, description, children }: ManagementHeadingProps) {
  return (
    <header className="management-heading">
      <div>
        <h3>{title}</h3>
        <p>{description}</p>
      </div>
      {children}
    </header>
  )
}
