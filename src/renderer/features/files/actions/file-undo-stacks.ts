import type { FileOperation } from '../../../../domain/files/file-operations'

export type FileUndoAction = 'copy' | 'move' | 'rename' | 'createFile' | 'createFolder'

interface FileUndoEntry {
  action: FileUndoAction
  /** What takes the action back. */
  operations: readonly FileOperation[]
}

const FILE_UNDO_LIMIT = 50

/** By machine, the newest last. */
const fileUndoStacks = new Map<string, FileUndoEntry[]>()

export function pushFileUndo(machineId: string, entry: FileUndoEntry): void {
  fileUndoStacks.set(machineId, [...(fileUndoStacks.get(machineId) ?? []), entry].slice(-FILE_UNDO_LIMIT))
}

export function popFileUndo(machineId: string): FileUndoEntry | undefined {
  return fileUndoStacks.get(machineId)?.pop()
}
