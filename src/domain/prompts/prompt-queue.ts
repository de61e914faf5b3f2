import type { Agent } from '../agents/agent'
import { isAgentAtPrompt, isAgentBusyState } from '../agents/agent-state'
import type { BrowserReviewDocument } from '../browser/browser-review'
import { parseJson } from '../parse-json'
import type { ChangeReviewDraft } from '../reviews/change-review'

/** A prompt that waits until its agent is free, and then follows the agent's work on it. */
export type PromptQueueItem = PromptDelivery &
  PromptOrigin & {
    id: string
    machineId: string
    paneId: string
    /** The agent that it was written for, or to which the user has sent it since. */
    agentId: string
    payload: string
    /** Captures that go ahead of the text, as PNG data addresses. */
    images: readonly string[]
    createdAt: number
  }

/** What a prompt was written in, and what was written there. */
export interface PromptOrigin {
  review?: { id: string; draft: ChangeReviewDraft }
  pageReview?: { browserId: string } & Pick<BrowserReviewDocument, 'drafts' | 'finalMessage'>
}

export type PromptDelivery =
  /** With a time, it is pasted already: its machine was lost before Enter. */
  | { status: 'queued'; observedAtUnixMs?: string }
  | { status: 'sending' }
  /** Typed, with the time that the agent's state had then. */
  | { status: 'awaiting-agent'; observedAtUnixMs: string }
  | { status: 'processing' }
  | { status: 'failed'; error: string }

export const AGENT_GONE = 'The selected agent terminal is no longer available.'

/** What a prompt is about, as far as its text says so. */
export function promptTitle(payload: string): string | undefined {
  const [, title, comment] = /^(?:Review: (".*")|1\. (.*))$/m.exec(payload) ?? []
  return title ? String(parseJson(title)) : comment
}

/** Whether its agent is getting it, or is at work on it. */
export function isInFlight<Delivery extends PromptDelivery>(
  delivery: Delivery,
): delivery is Delivery & { status: 'sending' | 'awaiting-agent' | 'processing' } {
  return ['sending', 'awaiting-agent', 'processing'].includes(delivery.status)
}

/** The agents of all panes, by the ids of these. */
export type AgentsByPane = ReadonlyMap<string, Agent>

/**
 * Whether the user may send a prompt to an agent. They may also try one that does not tell what it does, or answer a
 * question with it. But where that takes no text, Enter would choose an answer, and in a shell it would run the prompt.
 */
export function canTakePrompt({ state, hasAnswerField, isSuspended }: Agent): boolean {
  if (state === 'NEEDS_ACTION') return hasAnswerField
  return isAgentAtPrompt(state) || (state === 'UNKNOWN' && !isSuspended)
}

/** All else here takes the queue of one machine: another may use the same ids. */
export function promptQueueOfMachine(
  queue: readonly PromptQueueItem[],
  machineId: string,
): PromptQueueItem[] {
  return queue.filter(item => item.machineId === machineId)
}

export function promptQueueForPane(queue: readonly PromptQueueItem[], paneId: string): PromptQueueItem[] {
  return queue.filter(item => item.paneId === paneId)
}

/** Whether the user may send it now. */
export function canSendQueuedPrompt(
  queue: readonly PromptQueueItem[],
  id: string,
  agent: Agent | null | undefined,
): boolean {
  const item = queue.find(item => item.id === id)
  if (item?.status !== 'queued' && item?.status !== 'failed') return false
  return Boolean(agent && canTakePrompt(agent)) && isFirstOfPane(queue, item)
}

/**
 * What is to be typed by itself: only into an agent that surely waits for a prompt, only the one it is meant for, and
 * not behind what the user is writing there.
 */
export function sendablePromptIds(queue: readonly PromptQueueItem[], agents: AgentsByPane): string[] {
  return queue
    .filter(item => {
      const agent = agents.get(item.paneId)
      if (!agent || item.status !== 'queued' || standsBehindDraft(item, agent)) return false
      if (!isAgentAtPrompt(agent.state)) return false
      return agent.id === item.agentId && isFirstOfPane(queue, item)
    })
    .map(({ id }) => id)
}

/** Whether the agent's prompt holds something else. What is pasted already stands there itself. */
export function standsBehindDraft(item: PromptQueueItem, agent: Agent): boolean {
  return agent.hasDraft && item.status === 'queued' && item.observedAtUnixMs === undefined
}

/** The queue after what the agents have done. It is the same list when that changes nothing. */
export function advancePromptQueue(
  queue: readonly PromptQueueItem[],
  agents: AgentsByPane,
): readonly PromptQueueItem[] {
  const advanced = queue
    .map(item => advance(item, agents.get(item.paneId)))
    .filter(item => item !== undefined)
  const isSame = advanced.length === queue.length && advanced.every((item, index) => item === queue[index])
  return isSame ? queue : advanced
}

/** Nothing when the agent is done with it. */
function advance(item: PromptQueueItem, agent: Agent | undefined): PromptQueueItem | undefined {
  if (!agent) return item
  const isBusy = isAgentBusyState(agent.state)
  if (item.status === 'processing') return isBusy ? item : undefined
  if (item.status !== 'awaiting-agent' && item.status !== 'queued') return item
  if (item.observedAtUnixMs === undefined) return item
  if (agent.id !== item.agentId || agent.state === 'EXITED') {
    return { ...item, status: 'failed', error: AGENT_GONE }
  }
  if (isBusy) return { ...item, status: 'processing' }
  // Nobody will hear of its work.
  if (agent.state === 'UNKNOWN' && item.status === 'awaiting-agent') return undefined
  // It was too quick to be seen at work. IDLE tells nothing: looking at an agent makes it so, too.
  const hasEnded = agent.state === 'COMPLETED_UNREAD' || agent.state === 'FAILED'
  return hasEnded && agent.observedAtUnixMs !== item.observedAtUnixMs ? undefined : item
}

function isFirstOfPane(queue: readonly PromptQueueItem[], item: PromptQueueItem): boolean {
  return queue.find(({ paneId }) => paneId === item.paneId) === item
}
