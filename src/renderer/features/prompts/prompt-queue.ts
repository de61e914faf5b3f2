import { useMemo } from 'react'
import type { Agent } from '../../../domain/agents/agent'
import { isAgentPresent } from '../../../domain/agents/agent-state'
import { shownErrorMessage } from '../../../domain/error-message'
import { InTurnByKey } from '../../../domain/in-turn'
import {
  AGENT_GONE,
  advancePromptQueue,
  canSendQueuedPrompt,
  isInFlight,
  type PromptDelivery,
  type PromptOrigin,
  type PromptQueueItem,
  promptQueueOfMachine,
  sendablePromptIds,
} from '../../../domain/prompts/prompt-queue'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import {
  agentsInSnapshot,
  findPaneInSnapshot,
  isPaneRunning,
} from '../../../domain/workspaces/snapshot-lookups'
import { withControlOf } from '../../model/leases/tab-control'
import { revealPane } from '../../model/selection/select-terminals'
import { featureStore } from '../../model/state/feature-store'
import { isSnapshotCurrent, machineId } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell, useShell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { pngCaptureBytes } from './png-capture'

/** What the user, or the window, has to tell agents, in the order in which it was said. */
export const promptQueue = featureStore<{ items: readonly PromptQueueItem[] }>(() => ({ items: [] }))

/** The prompts for the shown machine's agents. */
export function useShownPrompts(): readonly PromptQueueItem[] {
  const machine = useShell(machineId)
  const items = promptQueue.use(({ items }) => items)
  return useMemo(() => promptQueueOfMachine(items, machine), [items, machine])
}

function shownPrompts(): PromptQueueItem[] {
  return promptQueueOfMachine(promptQueue.getState().items, machineId(shell.getState()))
}

/** Several panes of one tab share the control that typing takes. */
const typing = new InTurnByKey()

/** The panes, by machine, into which another window is typing a prompt. */
const panesOfOthers = new Set<string>()

/**
 * Types each prompt as soon as its agent is free, and follows the agent's work on it. Those whose terminals have ended
 * before go to `takeBack`, and stay in the queue until it tells that it has them.
 */
export function keepPromptQueue(takeBack: TakeBack): () => void {
  takeUndelivered = takeBack
  const stopFollowing = shell.subscribe(
    state => (isSnapshotCurrent(state) ? state.snapshot : null),
    snapshot => snapshot && advance(snapshot),
  )
  const stopListening = promptQueue.subscribe(({ items }, before) => {
    endTurns(before.items, items)
    advanceNow()
  })
  return () => {
    stopFollowing()
    stopListening()
  }
}

type TakeBack = (prompt: PromptQueueItem) => Promise<boolean>

let takeUndelivered: TakeBack = async () => true

/** The connection over which each undelivered prompt was last given back. The next one may do what that could not. */
const givenBackOver = new WeakMap<PromptQueueItem, ShellState['serviceIdentity']>()

async function giveBack(item: PromptQueueItem): Promise<void> {
  const { serviceIdentity } = shell.getState()
  if (givenBackOver.get(item) === serviceIdentity) return
  givenBackOver.set(item, serviceIdentity)
  if (await takeUndelivered(item)) removeQueuedPrompt(item.id)
}

/** For when another window has ended its turn. */
export function proceedWithPrompts(): void {
  panesOfOthers.clear()
  advanceNow()
}

/** Lets an agent have a prompt when it is free, and shows its terminal. */
export function queuePromptForAgent(
  paneId: string,
  payload: string,
  images: readonly string[] = [],
  origin: PromptOrigin = {},
): void {
  const agent = agentInPane(shell.getState().snapshot, paneId)
  if (!agent || !isAgentPresent(agent.state)) throw new Error(AGENT_GONE)
  revealPane(paneId)
  addPrompt(agent, payload, images, origin)
}

export function addPrompt(
  { id: agentId, paneId }: Agent,
  payload: string,
  images: readonly string[] = [],
  origin: PromptOrigin = {},
): void {
  const item: PromptQueueItem = {
    id: crypto.randomUUID(),
    machineId: machineId(shell.getState()),
    paneId,
    agentId,
    payload,
    images,
    createdAt: Date.now(),
    ...origin,
    status: 'queued',
  }
  promptQueue.setState(({ items }) => ({ items: [...items, item] }))
}

export function removeQueuedPrompt(id: string): void {
  promptQueue.setState(({ items }) => ({ items: items.filter(item => item.id !== id) }))
}

/** Types a prompt now, if its agent can take it. A failure stays with the prompt. */
export async function sendQueuedPrompt(id: string): Promise<void> {
  const prompts = shownPrompts()
  const item = prompts.find(item => item.id === id)
  const agent = item && agentInPane(shell.getState().snapshot, item.paneId)
  if (!agent || !canSendQueuedPrompt(prompts, id, agent)) return
  changeDelivery(id, { status: 'sending' }, agent.id)
  try {
    changeDelivery(id, await typing.run(item.machineId, () => typePrompt(item, agent)), agent.id)
  } catch (failure) {
    changeDelivery(id, { status: 'failed', error: shownErrorMessage(failure) }, agent.id)
  }
}

/** Until its agent has taken a prompt up, no other window may type one there. */
function endTurns(before: readonly PromptQueueItem[], now: readonly PromptQueueItem[]): void {
  const isTyped = ({ status }: PromptQueueItem) => status === 'sending' || status === 'awaiting-agent'
  for (const { id, machineId, paneId } of before.filter(isTyped)) {
    const isStillTyped = now.some(item => item.id === id && isTyped(item))
    if (!isStillTyped) void quilfen.endPromptTurn(machineId, paneId)
  }
}

function advanceNow(): void {
  const state = shell.getState()
  if (state.snapshot && isSnapshotCurrent(state)) advance(state.snapshot)
}

function advance(snapshot: ServiceSnapshot): void {
  const prompts = shownPrompts()
  if (prompts.length === 0) return
  const agents = new Map(agentsInSnapshot(snapshot).map(({ agent, pane }) => [pane.id, agent]))
  const isRunning = ({ paneId }: PromptQueueItem) => isPaneRunning(snapshot, paneId)
  const undelivered = prompts.filter(item => !isInFlight(item) && !isRunning(item))
  const advanced = [...undelivered, ...advancePromptQueue(prompts.filter(isRunning), agents)]
  if (advanced.length < prompts.length || advanced.some((item, index) => item !== prompts[index])) {
    promptQueue.setState(({ items }) => ({
      items: [...items.filter(item => !prompts.includes(item)), ...advanced],
    }))
    return
  }
  undelivered.forEach(giveBack)
  const waiting = prompts.filter(({ machineId, paneId }) => !panesOfOthers.has(`${machineId} ${paneId}`))
  for (const id of sendablePromptIds(waiting, agents)) void sendQueuedPrompt(id)
}

/**
 * The prompt stays in the queue when another window is typing one, when the core finds that it has to wait, or when the
 * window has left its machine before.
 */
async function typePrompt(item: PromptQueueItem, wanted: Agent): Promise<PromptDelivery> {
  const { machineId, paneId, payload: text } = item
  const isForSameAgent = item.agentId === wanted.id
  const pastedAt = item.status === 'queued' && isForSameAgent ? item.observedAtUnixMs : undefined
  const images = item.images.map(pngCaptureBytes)
  try {
    if (!(await quilfen.takePromptTurn(machineId, paneId))) {
      panesOfOthers.add(`${machineId} ${paneId}`)
      return { status: 'queued', observedAtUnixMs: pastedAt }
    }
    const tab = findPaneInSnapshot(shell.getState().snapshot, paneId)?.tab
    if (!tab || !isShown(machineId)) throw new Error(AGENT_GONE)
    const delivery = await withControlOf(tab.id, epoch =>
      quilfen.typePrompt(paneId, epoch, { text, images, agent: wanted, pastedAt }),
    )
    // The page's may be older than what the agent does.
    if (delivery.status === 'queued') await refreshSnapshot().catch(() => {})
    return delivery
  } catch (failure) {
    if (isShown(machineId)) throw failure
    return { status: 'queued', observedAtUnixMs: pastedAt }
  }
}

function isShown(machine: string): boolean {
  const state = shell.getState()
  return isSnapshotCurrent(state) && machineId(state) === machine
}

function agentInPane(snapshot: ServiceSnapshot | null, paneId: string): Agent | null | undefined {
  return findPaneInSnapshot(snapshot, paneId)?.pane.agent
}

function changeDelivery(id: string, delivery: PromptDelivery, agentId: string): void {
  promptQueue.setState(({ items }) => ({
    items: items.map(item => {
      if (item.id !== id) return item
      const { machineId, paneId, payload, images, createdAt, review, pageReview } = item
      return { id, machineId, paneId, agentId, payload, images, createdAt, review, pageReview, ...delivery }
    }),
  }))
}
