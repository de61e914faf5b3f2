import { childFilePath, containsFilePath, distinctFilePaths, relocatedFilePath } from './paths'

/** One change of a machine's files. A destination is the entry's whole new path. */
export type FileOperation =
  | { kind: 'move' | 'copy'; path: string; destination: string }
  | { kind: RemovalKind | CreationKind; path: string; destination?: undefined }

export type RemovalKind = 'delete' | 'trash'
export type CreationKind = 'create-file' | 'create-directory'

/** Done, failed with an error, or canceled before it had changed anything. */
export interface FileOperationResult {
  operation: FileOperation
  error?: string
  canceled?: true
}

export function removesFilePath(kind: FileOperation['kind']): kind is RemovalKind {
  return kind === 'delete' || kind === 'trash'
}

export function hasSucceeded({ error, canceled }: FileOperationResult): boolean {
  return error === undefined && !canceled
}

export function succeededOperations(results: readonly FileOperationResult[]): FileOperation[] {
  return results.filter(hasSucceeded).map(({ operation }) => operation)
}

/** Where a path is after a batch, null when it is gone. */
export function pathAfterOperations(path: string, results: readonly FileOperationResult[]): string | null {
  let now = path
  for (const result of results) {
    const { operation } = result
    if (!hasSucceeded(result)) continue
    if (removesFilePath(operation.kind) && containsFilePath(operation.path, now)) return null
    if (operation.kind === 'move') now = relocatedFilePath(now, operation.path, operation.destination)
  }
  return now
}

/** Makes the entry of a typed name such as "a/b/c", after the folders that are missing on the way. */
export async function createFileOperations(
  folder: string,
  typedName: string,
  kind: CreationKind,
  exists: (path: string) => Promise<boolean>,
): Promise<FileOperation[]> {
  const names = typedName.split('/')
  const operations: FileOperation[] = []
  let path = folder
  for (const name of names.slice(0, -1)) {
    path = childFilePath(path, name)
    if (operations.length > 0 || !(await exists(path))) operations.push({ kind: 'create-directory', path })
  }
  return [...operations, { kind, path: childFilePath(path, names.at(-1)!) }]
}

/** The batch that takes a batch back. There is none once something has been removed. */
export function undoFileOperations(results: readonly FileOperationResult[]): FileOperation[] | null {
  const done = succeededOperations(results)
  if (done.length === 0 || done.some(({ kind }) => removesFilePath(kind))) return null
  const movesBack = done.flatMap(({ kind, path, destination }): FileOperation[] =>
    kind === 'move' ? [{ kind, path: destination, destination: path }] : [],
  )
  const created = done.filter(({ kind }) => kind !== 'move').map(placeAfter)
  return [
    ...movesBack.reverse(),
    ...distinctFilePaths(created).map((path): FileOperation => ({ kind: 'delete', path })),
  ]
}

/** The path of the entry that an operation leaves behind. */
export function placeAfter({ path, destination }: FileOperation): string {
  return destination ?? path
}
