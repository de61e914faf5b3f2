import { lazy, Suspense } from 'react'
import { useShownPrompts } from './prompt-queue'

const ReviewQueuePanel = lazy(async () => ({
  default: (await import('./review-queue-panel')).ReviewQueuePanel,
}))

/** Lies over a pane while prompts wait for its agent. */
export function AgentPrompts({ paneId }: { paneId: string }) {
  const hasPrompts = useShownPrompts().some(item => item.paneId === paneId)
  return (
    hasPrompts && (
      <Suspense>
        <ReviewQueuePanel paneId={paneId} />
      </Suspense>
    )
  )
}
