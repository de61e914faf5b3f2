import { hasSameContent } from '../../../../domain/documents/file-versions'
import type { GitFileDiff } from '../../../../domain/git/git-records'
import type { Comparison } from './compare-texts'
import CompareWorker from './compare-worker?worker'

export interface ComparedFile extends GitFileDiff {
  /** Or why there is none. */
  comparison: Comparison | 'binary' | 'tooLarge'
}

export interface OpenDiff extends ComparedFile {
  /** The worktree that its path lies in. */
  worktreePath: string
}

/**
 * Compares where the window does not wait for it, until the signal ends it. Gives back what has been compared before if that
 * is the same.
 */
export async function compareFile(
  diff: GitFileDiff,
  before?: ComparedFile,
  signal?: AbortSignal,
): Promise<ComparedFile> {
  signal?.throwIfAborted()
  if (before && isSameDiff(diff, before)) return before
  if (diff.tooLarge) return { ...diff, comparison: 'tooLarge' }
  if (diff.binary) return { ...diff, comparison: 'binary' }

  const worker = new CompareWorker()
  worker.postMessage([diff.oldContent, diff.newContent])
  try {
    const comparison = await new Promise<ComparedFile['comparison']>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message))
      signal?.addEventListener('abort', () => reject(signal.reason))
    })
    return { ...diff, comparison }
  } finally {
    worker.terminate()
  }
}

function isSameDiff(one: GitFileDiff, other: GitFileDiff): boolean {
  const fields = ['binary', 'tooLarge', 'onBothSides', 'newKind'] as const
  const sides = ['oldContent', 'newContent'] as const
  return (
    fields.every(field => one[field] === other[field]) &&
    sides.every(side => one[side].length + other[side].length === 0 || hasSameContent(one[side], other[side]))
  )
}
