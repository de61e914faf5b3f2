/*
 * Answers, inside a thread, the calls that copy, move or remove whole trees. Copies and moves to
 * another disk share `publishCopy`, which fills the draft, checks it and only then gives it the
 * wanted name. A move removes its originals last, so a failure before that leaves the source
 * whole.
 */
import type { Stats } from 'node:fs'
import { lstat } from 'node:fs/promises'
import { Failure, timedOut } from '../../requests/failure'
import { answerCalls } from '../../threads/answer-calls'
import { atPath } from '../clean-path'
import { undefinedWhenMissing } from '../when-missing'
import { publish } from './publish'
import {
  copyTree,
  discardCopy,
  isUnchanged,
  type Original,
  removeOriginals,
  removeTree,
  requireRemovable,
} from './trees'

export interface Copying {
  source: string
  destination: string
  draft: string
  giveUpAt: number
}

const calls = {
  async copy(copying: Copying): Promise<void> {
    await publishCopy(copying, () => {})
  },

  async moveToOtherDisk(copying: Copying): Promise<void> {
    const { source, destination } = copying
    // Comes before the copy, which would be wasted if the source had to stay.
    await requireRemovable(source)
    const check = (copied: Original[]) => {
      // Runs before the copy gets its name, so a change in the meantime leaves the destination
      // free.
      if (!copied.every(isUnchanged))
        throw new Failure('STALE_REVISION', `Changed while it was moved: ${source}`)
    }
    // The program behind a socket makes it anew. A pipe may have been made by hand, and would be lost.
    const originals = await publishCopy(copying, check, found => found.isSocket())
    removeOriginals(originals)
    // `removeOriginals` swallows its errors, so only this look tells whether something is left.
    if (await lstat(source).catch(undefinedWhenMissing)) {
      throw new Failure('ENOTEMPTY', `Copied to ${destination}, but not all could be removed from ${source}`)
    }
  },

  remove: removeTree,
  discard: discardCopy,
}

export type ChangeCalls = typeof calls

answerCalls(calls)

async function publishCopy(
  { source, destination, draft, giveUpAt }: Copying,
  check: (originals: Original[]) => void,
  mayLack?: (found: Stats) => boolean,
): Promise<Original[]> {
  try {
    const originals = copyTree(source, draft, giveUpAt, mayLack)
    check(originals)
    // By now the client may have been told that nothing happened.
    if (Date.now() > giveUpAt) throw timedOut()
    await atPath(destination, () => publish(draft, destination))
    return originals
  } finally {
    // After a success the draft has moved to its new name, and there is nothing left to discard.
    discardCopy(draft)
  }
}
