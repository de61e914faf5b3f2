import { CircleAlert, TriangleAlert } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import './workflow-notice.css'

/** A failure stays until something else succeeds or begins, and nothing that was shown goes with it. */
export function WorkflowNotice({ tone, children }: { tone: 'error' | 'warning'; children: ReactNode }) {
  const notice = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    // In a small window the button that was pressed may be far below.
    if (tone === 'error') notice.current!.scrollIntoView({ block: 'nearest' })
  }, [tone])

  return (
    <p ref={notice} className={`workflows-notice is-${tone}`} role={tone === 'error' ? 'alert' : 'status'}>
      {tone === 'error' ? <CircleAlert /> : <TriangleAlert />}
      <span>{children}</span>
    </p>
  )
}

/** What could not be done, and what could not be read. */
export function WorkflowFailures({ reasons }: { reasons: readonly (string | null)[] }) {
  return [...new Set(reasons)].map(
    reason =>
      reason !== null && (
        <WorkflowNotice key={reason} tone="error">
          {reason}
        </WorkflowNotice>
      ),
  )
}
