import { useEffect, useState } from 'react'
import type { BrowserTabView } from '../../../../domain/browser/browser-tab'
import { useTranslator } from '../../../kit/localization/use-translator'

const AGENT_DISCONNECTED_NOTICE_MS = 4000

/** Tells for a moment that the page's agent has gone, once nothing is written for it any more. */
export function AgentLostNotice({ tab, isUnderReview }: { tab: BrowserTabView; isUnderReview: boolean }) {
  const { t } = useTranslator()
  const [isShown, setShown] = useState(false)
  const { reviewAgentPaneId, reviewDisconnectedAgentKind } = tab
  const isLost = reviewDisconnectedAgentKind !== null && !isUnderReview

  // biome-ignore lint/correctness/useExhaustiveDependencies: another agent that has gone is news again
  useEffect(() => {
    setShown(isLost)
    if (!isLost) return
    const timer = setTimeout(() => setShown(false), AGENT_DISCONNECTED_NOTICE_MS)
    return () => clearTimeout(timer)
  }, [isLost, reviewAgentPaneId])

  return (
    isShown && (
      <div className="browser-agent-lost" role="status">
        {t('browser.review.agentLost')}
      </div>
    )
  )
}
