import { CircleAlert, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import './workflow-notice.css'

/** A failure stays until something else succeeds or begins, and nothing that was shown goes with it. */
export function WorkflowNotice({ tone, children }: { tone: 'error' | 'warning'; children: ReactNode }) {
  return (
    <p className={`workflows-notice is-${tone}`} role={tone === 'error' ? 'alert' : 'status'}>
      {tone === 'error' ? <CircleAlert /> : <TriangleAlert />}
      <span>{children}</span>
    </p>
  )
}
