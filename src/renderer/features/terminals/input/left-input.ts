import { isConnectionLostError, isControlLeaseError } from '../../../../domain/service/service-failures'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { recoverTerminalInput, withControlOf } from '../../../model/leases/tab-control'
import { shell } from '../../../model/state/shell-store'
import { stateReached } from '../../../model/state/state-reached'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import type { UnsentInput } from './terminal-input-queue'

const sending = new Map<string, Promise<unknown>>()

/** Settles when the pane has all that was typed in an earlier view of it. */
export function inputLeftIn(paneId: string): Promise<unknown> | undefined {
  return sending.get(paneId)
}

/**
 * Quick users leave a pane before its window has control of it, and a line breaks without a word on what it still
 * carried. What was typed there arrives nevertheless.
 */
export function sendInputLeftIn(paneId: string, streamId: string, closing: Promise<UnsentInput>): void {
  const sent = Promise.all([closing, inputLeftIn(paneId)])
    .then(([unsent]) => send(paneId, streamId, [...unsent]))
    .catch(recoverTerminalInput)
  sending.set(paneId, sent)
  void sent.then(() => sending.get(paneId) === sent && sending.delete(paneId))
}

async function send(paneId: string, streamId: string, unsent: UnsentInput[number][]): Promise<void> {
  const [first] = unsent
  if (!first) return
  if ('unanswered' in first) await connectedAgain()
  const tab = findPaneInSnapshot(shell.getState().snapshot, paneId)?.tab
  if (!tab) return
  const write = async (leaseEpoch: string) => {
    for (let next = unsent[0]; next; next = unsent[0]) {
      if (typeof next === 'function') await next(leaseEpoch)
      else {
        const { data, sequence, unanswered } = next
        if (unanswered && !isTakenOnce(unanswered.leaseEpoch, leaseEpoch)) {
          // What follows would have a gap before it.
          unsent.length = 0
          throw unanswered.failure
        }
        const marker = { streamId, sequence: String(sequence) }
        await quilfen.sendInput(paneId, leaseEpoch, data, marker).catch(failure => {
          if (isConnectionLostError(failure)) next.unanswered = { leaseEpoch, failure }
          throw failure
        })
      }
      unsent.shift()
    }
  }
  await withControlOf(tab.id, write).catch(failure => {
    // The user has come back and left again, or the line has broken once more.
    const isUnanswered = unsent[0] !== undefined && 'unanswered' in unsent[0]
    if (isControlLeaseError(failure) || (isConnectionLostError(failure) && isUnanswered))
      return send(paneId, streamId, unsent)
    throw failure
  })
}

async function connectedAgain(): Promise<void> {
  const refuseWhenLeft = refusalWhenLeft()
  await stateReached(({ connectionState }) => connectionState === 'connected')
  refuseWhenLeft()
}

/** A service knows what it has taken for as long as it runs, and then names every lease anew. */
function isTakenOnce(formerEpoch: string, leaseEpoch: string): boolean {
  const { serviceIdentity } = shell.getState()
  return formerEpoch === leaseEpoch && serviceIdentity?.capabilities.includes('input-once-v1') === true
}
