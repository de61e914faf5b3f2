/*
 * Lists the prompts queued for one pane, each with a mark, a title, a line on what it waits for,
 * and the buttons that its status allows. It holds no state of its own: the queue store and the
 * shell's snapshot drive each rendering, and the buttons call back into the queue, whose change
 * renders the panel anew.
 */
import { Check, Clock, TriangleAlert, X } from 'lucide-react'
import type { Agent } from '../../../domain/agents/agent'
import {
  canSendQueuedPrompt,
  canTakePrompt,
  isInFlight,
  type PromptQueueItem,
  promptQueueForPane,
  promptTitle,
  standsBehindDraft,
} from '../../../domain/prompts/prompt-queue'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { AgentStatusIndicator } from '../../kit/agents/agent-status-indicator'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { useShell } from '../../model/state/shell-store'
import { removeQueuedPrompt, sendQueuedPrompt, useShownPrompts } from './prompt-queue'
import './review-queue-panel.css'

/**
 * Looked up without a fallback, so there has to be an entry for each status that isInFlight
 * accepts.
 */
const PROGRESS = {
  sending: 'agents.reviewQueue.progress.sending',
  'awaiting-agent': 'agents.reviewQueue.progress.starting',
  processing: 'agents.reviewQueue.progress.inProgress',
} as const

/** The prompts that wait for a pane's agent, and how far each has come. */
export function ReviewQueuePanel({ paneId }: { paneId: string }) {
  const { t } = useTranslator()
  // The whole machine's queue is kept beside the pane's own items, because canSendQueuedPrompt
  // gets the same list here as in sendQueuedPrompt. The button is thus enabled by the rule that
  // the click will meet.
  const queue = useShownPrompts()
  const agent = useShell(({ snapshot }) => findPaneInSnapshot(snapshot, paneId)?.pane.agent)
  const items = promptQueueForPane(queue, paneId)

  return (
    <section className="floating review-queue" aria-label={t('agents.reviewQueue.label')}>
      <header>
        <strong>{t('agents.reviewQueue.title')}</strong>
        <span>{t('agents.reviewQueue.subtitle')}</span>
        <small>{items.length}</small>
      </header>
      {items.map((item, index) => {
        // A prompt in flight shows its progress in place of the send button. While it awaits its
        // agent it can still be removed, which also ends the pane's prompt turn; while sending or
        // processing it cannot.
        const { id, status } = item
        const title = promptTitle(item.payload) ?? t('agents.reviewQueue.fallbackReview')
        return (
          <div key={id} className="review-queue-item">
            <StatusMark item={item} />
            <span className="review-queue-text">
              <span className="review-queue-title" title={title}>
                {title}
              </span>
              <small role="status">{reviewDeliveryStatusText(item, index > 0, agent)}</small>
            </span>
            {isInFlight(item) ? (
              <small>{t(PROGRESS[item.status])}</small>
            ) : (
              <button
                type="button"
                className="button"
                disabled={!canSendQueuedPrompt(queue, id, agent)}
                onClick={() => sendQueuedPrompt(id)}
              >
                {t(status === 'failed' ? 'common.actions.retry' : 'agents.reviewQueue.sendNow')}
              </button>
            )}
            {status !== 'sending' && status !== 'processing' && (
              <IconButton label={t('agents.reviewQueue.remove')} onClick={() => removeQueuedPrompt(id)}>
                <X />
              </IconButton>
            )}
          </div>
        )
      })}
    </section>
  )
}

function StatusMark({ item: { status } }: { item: PromptQueueItem }) {
  if (status === 'queued') return <Clock />
  if (status === 'failed') return <TriangleAlert className="review-queue-failed" />
  // The check means typed but not yet taken up. Sending and processing share the working
  // indicator.
  return status === 'awaiting-agent' ? <Check /> : <AgentStatusIndicator state="WORKING" />
}

/**
 * Being no component, it cannot call useTranslator and uses the imported `t`, which the panel's
 * own `t` hides only inside the panel.
 */
function reviewDeliveryStatusText(
  item: PromptQueueItem,
  isBehind: boolean,
  agent: Agent | null | undefined,
): string {
  switch (item.status) {
    case 'sending':
      return t('agents.reviewQueue.delivery.sending')
    case 'awaiting-agent':
      return t('agents.reviewQueue.delivery.awaitingAgent')
    case 'processing':
      return t('agents.reviewQueue.delivery.processing')
    case 'failed':
      // An empty message falls back to the general text too, which `??` would not do.
      return item.error || t('agents.reviewQueue.delivery.failed')
    case 'queued':
      // Only the first prompt, with an agent that could take one, gets a closer reason. The second
      // of two reads as queued even when a draft is what holds up the first.
      if (isBehind || !agent || !canTakePrompt(agent)) {
        return t('agents.reviewQueue.delivery.queued')
      }
      return standsBehindDraft(item, agent)
        ? t('agents.reviewQueue.delivery.waitingForDraft')
        : t('agents.reviewQueue.delivery.waitingForAgent')
  }
}
