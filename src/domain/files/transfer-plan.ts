import { keepBothFileName } from './file-names'
import type { FileOperation, RemovalKind } from './file-operations'
import { baseName, childFilePath } from './paths'

/** Entries on their way into one folder of their machine. */
export interface TransferPlan {
  kind: 'move' | 'copy'
  directory: string
  transfers: readonly Transfer[]
  /** The transfers whose name another entry has in the folder. */
  conflicts: readonly Transfer[]
  /** The names in the folder. */
  taken: ReadonlySet<string>
  /** The names in the folder that are a source, hold one, or are where a source leads. */
  needed: ReadonlySet<string>
}

export interface TargetFolder {
  path: string
  resolvedPath: string
  names: ReadonlySet<string>
}

export interface Transfer {
  source: string
  isDirectory: boolean
  /** The folder around it, with every link resolved. */
  resolvedFolder: string
  /** Of a link: where it leads in the end. */
  leadsTo?: string
}

export type ConflictChoice = 'keep' | 'replace' | 'skip'

export function transferPlan(
  kind: TransferPlan['kind'],
  sources: readonly Transfer[],
  { path: directory, resolvedPath, names: taken }: TargetFolder,
): TransferPlan {
  const foreign = sources.filter(({ resolvedFolder }) => resolvedFolder !== resolvedPath)
  const conflicts = foreign.filter(({ source }) => taken.has(baseName(source)))
  const needed = new Set(
    sources.flatMap(({ source, resolvedFolder, leadsTo = '' }) => [
      ...nameOnTheWay(directory, source),
      ...nameOnTheWay(resolvedPath, childFilePath(resolvedFolder, baseName(source))),
      ...nameOnTheWay(resolvedPath, leadsTo),
    ]),
  )
  return { kind, directory, transfers: kind === 'move' ? foreign : sources, conflicts, taken, needed }
}

/** The entry of the folder that is the path or holds it, if there is one. */
function nameOnTheWay(folder: string, path: string): string[] {
  const start = childFilePath(folder, '')
  return path.startsWith(start) ? path.slice(start.length).split('/', 1) : []
}

/** A replacement is the removal of the old entry, directly followed by the transfer to its path. */
export function transferOperations(
  { kind, directory, transfers, conflicts, taken, needed }: TransferPlan,
  choice: ConflictChoice,
  removal: RemovalKind,
): FileOperation[] {
  const used = new Set([...taken, ...transfers.map(({ source }) => baseName(source))])
  const skipped = new Set(choice === 'skip' ? conflicts.map(({ source }) => source) : [])
  // Replacing must destroy neither a source nor what the batch itself has put there.
  const irreplaceable = new Set(needed)

  return transfers.flatMap(({ source, isDirectory }): FileOperation[] => {
    const name = baseName(source)
    const destination = childFilePath(directory, name)
    if (!taken.has(name)) return [{ kind, path: source, destination }]
    if (skipped.has(source)) return []
    if (choice === 'replace' && !irreplaceable.has(name)) {
      irreplaceable.add(name)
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
