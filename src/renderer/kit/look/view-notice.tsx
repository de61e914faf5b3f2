import type { ReactNode } from 'react'
import type { FallbackProps } from 'react-error-boundary'
import { errorMessage } from '../../../domain/error-message'
import './view-notice.css'

/** Stands in for a view that cannot be drawn. The others go on. */
export function ViewFailure({ error }: FallbackProps) {
  return <ViewNotice role="alert">{errorMessage(error)}</ViewNotice>
}

export function ViewNotice({ role, children }: { role?: 'alert'; children: ReactNode }) {
  return (
    <p className="pane-notice" role={role}>
      {children}
    </p>
  )
}
