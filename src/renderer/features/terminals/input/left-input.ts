import { isControlLeaseError } from '../../../../domain/service/service-failures'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { recoverTerminalInput, withControlOf } from '../../../model/leases/tab-control'
import { shell } from '../../../model/state/shell-store'
import type { UnsentInput } from './terminal-input-queue'

const sending = new Map<string, Promise<unknown>>()

/** Settles when the pane has all that was typed in an earlier view of it. */
export function inputLeftIn(paneId: string): Promise<unknown> | undefined {
  return sending.get(paneId)
}

/** Quick users leave a pane before its window has control of it. What they have typed there arrives nevertheless. */
export function sendInputLeftIn(paneId: string, closing: Promise<UnsentInput>): void {
  const sent = Promise.all([closing, inputLeftIn(paneId)])
    .then(([unsent]) => send(paneId, [...unsent]))
    .catch(recoverTerminalInput)
  sending.set(paneId, sent)
  void sent.then(() => sending.get(paneId) === sent && sending.delete(paneId))
}

async function send(paneId: string, unsent: UnsentInput[number][]): Promise<void> {
  const tab = findPaneInSnapshot(shell.getState().snapshot, paneId)?.tab
  if (!tab || unsent.length === 0) return
  const write = async (epoch: string) => {
    for (let next = unsent[0]; next; next = unsent[0]) {
      await (typeof next === 'function' ? next(epoch) : quilfen.sendInput(paneId, epoch, next.data))
      unsent.shift()
    }
  }
  await withControlOf(tab.id, write).catch(failure => {
    // The user has come back and left again.
    if (isControlLeaseError(failure)) return send(paneId, unsent)
    throw failure
  })
}
