import type { FileOperation, RemovalKind } from '../../../../domain/files/file-operations'

export type FileUndoAction = 'copy' | 'move' | 'rename' | 'createFile' | 'createFolder'

interface FileUndoEntry {
  action: FileUndoAction
  /** What takes the action back. */
  operations: readonly FileOperation[]
}

/** Cannot be undone, and what came before it is not what the user wants back then. */
interface FileRemoval {
  removal: RemovalKind
  paths: readonly string[]
}

const FILE_UNDO_LIMIT = 50

/** By `machineViewKey`, since a server may lead elsewhere one day. The newest come last. */
const fileUndoStacks = new Map<string | null, (FileUndoEntry | FileRemoval)[]>()

export function pushFileUndo(machine: string | null, entry: FileUndoEntry): void {
  fileUndoStacks.set(machine, [...(fileUndoStacks.get(machine) ?? []), entry].slice(-FILE_UNDO_LIMIT))
}

export function noteFileRemoval(machine: string | null, removal: FileRemoval): void {
  fileUndoStacks.set(machine, [removal])
}

/** A removal stays, so that no undo reaches past it. */
export function popFileUndo(machine: string | null): FileUndoEntry | FileRemoval | undefined {
  const stack = fileUndoStacks.get(machine)
  const newest = stack?.at(-1)
  return newest && 'removal' in newest ? newest : stack?.pop()
}
