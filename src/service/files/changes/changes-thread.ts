import { lstat } from 'node:fs/promises'
import { Failure, timedOut } from '../../requests/failure'
import { answerCalls } from '../../threads/answer-calls'
import { atPath } from '../clean-path'
import { undefinedWhenMissing } from '../when-missing'
import { hiddenSibling, publish } from './publish'
import { copyTree, discardCopy, isUnchanged, type Original, removeOriginals, removeTree } from './trees'

const calls = {
  async copy(source: string, destination: string, giveUpAt: number): Promise<void> {
    await publishCopy(source, destination, giveUpAt, () => {})
  },

  async moveToOtherDisk(source: string, destination: string, giveUpAt: number): Promise<void> {
    const originals = await publishCopy(source, destination, giveUpAt, copied => {
      if (!copied.every(isUnchanged))
        throw new Failure('STALE_REVISION', `Changed while it was moved: ${source}`)
    })
    removeOriginals(originals)
    if (await lstat(source).catch(undefinedWhenMissing)) {
      throw new Failure('ENOTEMPTY', `Copied to ${destination}, but not all could be removed from ${source}`)
    }
  },

  remove: removeTree,
}

export type ChangeCalls = typeof calls

answerCalls(calls)

async function publishCopy(
  source: string,
  destination: string,
  giveUpAt: number,
  check: (originals: Original[]) => void,
): Promise<Original[]> {
  const draft = hiddenSibling(destination)
  try {
    const originals = copyTree(source, draft, giveUpAt)
    check(originals)
    // By now the client may have been told that nothing happened.
    if (Date.now() > giveUpAt) throw timedOut()
    await atPath(destination, () => publish(draft, destination))
    return originals
  } finally {
    discardCopy(draft)
  }
}
