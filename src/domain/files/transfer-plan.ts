import { keepBothFileName } from './file-names'
import type { FileOperation, RemovalKind } from './file-operations'
import { baseName, childFilePath, containsFilePath, parentFolderPath } from './paths'

/** Entries on their way into one folder of their machine. */
export interface TransferPlan {
  kind: 'move' | 'copy'
  directory: string
  transfers: readonly Transfer[]
  /** The transfers whose name another entry has in the folder. */
  conflicts: readonly Transfer[]
  /** The names in the folder. */
  taken: ReadonlySet<string>
}

export interface Transfer {
  source: string
  isDirectory: boolean
}

export type ConflictChoice = 'keep' | 'replace' | 'skip'

export function transferPlan(
  kind: TransferPlan['kind'],
  sources: readonly Transfer[],
  directory: string,
  taken: ReadonlySet<string>,
): TransferPlan {
  const foreign = sources.filter(({ source }) => parentFolderPath(source) !== directory)
  const conflicts = foreign.filter(({ source }) => taken.has(baseName(source)))
  return { kind, directory, transfers: kind === 'move' ? foreign : sources, conflicts, taken }
}

/** A replacement is the removal of the old entry, directly followed by the transfer to its path. */
export function transferOperations(
  { kind, directory, transfers, taken }: TransferPlan,
  choice: ConflictChoice,
  removal: RemovalKind,
): FileOperation[] {
  const used = new Set([...taken, ...transfers.map(({ source }) => baseName(source))])
  const replaced = new Set<string>()
  // Replacing must destroy neither a source nor what the batch itself has put there.
  const mayReplace = (path: string) =>
    !replaced.has(path) && !transfers.some(({ source }) => containsFilePath(path, source))

  return transfers.flatMap(({ source, isDirectory }): FileOperation[] => {
    const name = baseName(source)
    const destination = childFilePath(directory, name)
    if (!taken.has(name)) return [{ kind, path: source, destination }]
    if (choice === 'skip' && destination !== source) return []
    if (choice === 'replace' && mayReplace(destination)) {
      replaced.add(destination)
      return [
        { kind: removal, path: destination },
        { kind, path: source, destination },
      ]
    }
    const freeName = keepBothFileName(name, isDirectory, used)
    used.add(freeName)
    return [{ kind, path: source, destination: childFilePath(directory, freeName) }]
  })
}
