import { isConnectionLostError, isControlLeaseError } from '../../../../domain/service/service-failures'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { recoverTerminalInput, withControlOf } from '../../../model/leases/tab-control'
import { shell } from '../../../model/state/shell-store'
import { stateReached } from '../../../model/state/state-reached'
import type { InputAction, UnsentInput } from './terminal-input-queue'

/** By machine and pane: a copied machine has panes with the same ids. */
const sending = new Map<string, Promise<unknown>>()

interface LeftView {
  machine: string
  paneId: string
  streamId: string
  refuseWhenLeft(): void
}

/** Input of a view that has closed. What has arrived is taken out of `unsent`. */
interface LeftInput extends LeftView {
  unsent: UnsentInput[number][]
}

/** Settles when the pane has all that was typed in an earlier view of it. */
export function inputLeftIn({ machine, paneId }: Pick<LeftView, 'machine' | 'paneId'>) {
  return sending.get(`${machine} ${paneId}`)
}

/**
 * Quick users leave a pane before its window has control of it, and a line breaks without a word on what it still
 * carried. What was typed there arrives nevertheless, or its user is told: when the window shows another machine by then.
 */
export function sendInputLeftIn(view: LeftView, closing: Promise<UnsentInput>): void {
  const pane = `${view.machine} ${view.paneId}`
  const sent = Promise.all([closing, inputLeftIn(view)])
    .then(([unsent]) => send({ ...view, unsent: [...unsent] }))
    .catch(recoverTerminalInput)
  sending.set(pane, sent)
  void sent.then(() => sending.get(pane) === sent && sending.delete(pane))
}

async function send(left: LeftInput): Promise<void> {
  if (left.unsent.length === 0) return
  await stateReached(({ connectionState }) => connectionState === 'connected')
  left.refuseWhenLeft()
  const tab = findPaneInSnapshot(shell.getState().snapshot, left.paneId)?.tab
  if (!tab) return
  await withControlOf(tab.id, leaseEpoch => sendUnder(leaseEpoch, left)).catch(failure => {
    // The user has come back and left again, or the line has broken once more.
    const mayArriveYet = isControlLeaseError(failure) || isConnectionLostError(failure)
    if (mayArriveYet && left.unsent.length > 0) return send(left)
    throw failure
  })
}

async function sendUnder(leaseEpoch: string, left: LeftInput): Promise<void> {
  const { paneId, streamId, unsent } = left
  const doubtful = unsent
    .map(entry => ('unanswered' in entry ? entry.unanswered : undefined))
    .find(unanswered => unanswered && !isTakenOnce(unanswered.leaseEpoch, leaseEpoch))
  if (doubtful) {
    const taken = await takenByTerminal(left)
    if (taken === undefined) {
      // What follows would have a gap before it.
      unsent.length = 0
      throw doubtful.failure
    }
    const missing = unsent.filter(entry => typeof entry === 'function' || entry.sequence > taken)
    unsent.splice(0, unsent.length, ...missing)
  }
  const sendWrite = async (write: Exclude<UnsentInput[number], InputAction>) => {
    try {
      const marker = { streamId, sequence: String(write.sequence), terminalId: write.terminalId }
      await quilfen.sendInput(paneId, leaseEpoch, write.data, marker)
    } catch (failure) {
      if (isConnectionLostError(failure)) write.unanswered = { leaseEpoch, failure }
      throw failure
    }
    unsent.splice(unsent.indexOf(write), 1)
  }
  // One after the other, every key would take as long as the line.
  let underWay: Promise<void>[] = []
  for (const entry of [...unsent]) {
    if (typeof entry !== 'function') underWay.push(sendWrite(entry))
    else {
      await allArrived(underWay)
      underWay = []
      await entry(leaseEpoch)
      unsent.shift()
    }
  }
  await allArrived(underWay)
}

/** Fails only when none is under way any more. */
async function allArrived(writes: Promise<void>[]): Promise<void> {
  await Promise.allSettled(writes)
  await Promise.all(writes)
}

/** A service knows what it has taken for as long as it runs, and then names every lease anew. */
function isTakenOnce(formerEpoch: string, leaseEpoch: string): boolean {
  return formerEpoch === leaseEpoch && takesInputOnce()
}

/** Older services would type what the broken line still brings. */
function takesInputOnce(): boolean {
  return shell.getState().serviceIdentity?.capabilities.includes('input-once-v1') === true
}

/**
 * How far the input has come to its terminal, which outlives the service and tells it with each picture. Undefined when
 * the terminal is a new one, or has heard somebody else since.
 */
async function takenByTerminal({ paneId, streamId }: LeftInput): Promise<bigint | undefined> {
  if (!takesInputOnce()) return undefined
  const picture = await quilfen.subscribeTerminal(paneId)
  const isShown = document.querySelector(`[data-pane-id="${CSS.escape(paneId)}"]`) !== null
  if (!isShown) quilfen.unsubscribeTerminal(paneId).catch(() => {})
  const echo = picture?.inputEcho
  return echo?.streamId === streamId ? BigInt(echo.writtenSequence) : undefined
}
