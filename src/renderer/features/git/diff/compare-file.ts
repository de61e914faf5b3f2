import type { GitFileDiff } from '../../../../domain/git/git-records'
import type { Comparison } from './compare-texts'
import CompareWorker from './compare-worker?worker'

export interface ComparedFile {
  path: string
  onBothSides: boolean
  newKind: GitFileDiff['newKind']
  /** Or why there is none. */
  comparison: Comparison | 'binary' | 'tooLarge'
}

/** Compares where the window does not wait for it, until the signal ends it. */
export async function compareFile(diff: GitFileDiff, signal: AbortSignal): Promise<ComparedFile> {
  signal.throwIfAborted()
  const { path, onBothSides, newKind, oldContent, newContent, binary, tooLarge } = diff
  if (tooLarge) return { path, onBothSides, newKind, comparison: 'tooLarge' }
  if (binary) return { path, onBothSides, newKind, comparison: 'binary' }

  const worker = new CompareWorker()
  worker.postMessage([oldContent, newContent])
  try {
    const comparison = await new Promise<ComparedFile['comparison']>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message))
      signal.addEventListener('abort', () => reject(signal.reason))
    })
    return { path, onBothSides, newKind, comparison }
  } finally {
    worker.terminate()
  }
}
