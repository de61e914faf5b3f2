import type { ReactNode } from 'react'
import './workflow-empty-state.css'

interface WorkflowEmptyStateProps {
  icon: ReactNode
  title: string
  children: ReactNode
}

/** For a page that has nothing to show yet. */
export function WorkflowEmptyState({ icon, title, children }: WorkflowEmptyStateProps) {
  return (
    <div className="workflows-empty-state">
      {icon}
      <b>{title}</b>
      {children}
    </div>
  )
}
