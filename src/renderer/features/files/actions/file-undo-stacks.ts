import type { FileOperation } from '../../../../domain/files/file-operations'

export type FileUndoAction = 'copy' | 'move' | 'rename' | 'createFile' | 'createFolder'

interface FileUndoEntry {
  action: FileUndoAction
  /** What takes the action back. */
  operations: readonly FileOperation[]
}

const FILE_UNDO_LIMIT = 50

/** By `machineViewKey`, since a server may lead elsewhere one day. The newest come last. */
const fileUndoStacks = new Map<string | null, FileUndoEntry[]>()

export function pushFileUndo(machine: string | null, entry: FileUndoEntry): void {
  fileUndoStacks.set(machine, [...(fileUndoStacks.get(machine) ?? []), entry].slice(-FILE_UNDO_LIMIT))
}

export function popFileUndo(machine: string | null): FileUndoEntry | undefined {
  return fileUndoStacks.get(machine)?.pop()
}
