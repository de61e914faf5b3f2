import { randomUUID } from 'node:crypto'
import { errorMessage } from '../../domain/error-message'
import {
  type FileOperation,
  type FileOperationResult,
  removesFilePath,
} from '../../domain/files/file-operations'
import { childFilePath, parentFolderPath } from '../../domain/files/paths'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'

type Transfer = Extract<FileOperation, { destination: string }>

/** Does one operation, and gives what went wrong. */
type Attempt = (operation: FileOperation) => Promise<string | undefined>

/** One after the other, whatever becomes of each. Canceling never interrupts the one that is under way. */
export async function runFileOperations(
  client: ServiceClient,
  operations: readonly FileOperation[],
  signal: AbortSignal,
  trash: (path: string) => Promise<void>,
): Promise<FileOperationResult[]> {
  const attempt: Attempt = operation => perform(operation, client, trash).then(() => undefined, errorMessage)
  const results: FileOperationResult[] = []
  while (results.length < operations.length) {
    const operation = operations[results.length]!
    const next = operations[results.length + 1]
    if (signal.aborted) results.push({ operation, canceled: true })
    else if (removesFilePath(operation.kind) && next?.destination === operation.path) {
      results.push(...(await replace(operation, next, attempt)))
    } else results.push(outcome(operation, await attempt(operation)))
  }
  return results
}

function perform(
  operation: FileOperation,
  client: ServiceClient,
  trash: (path: string) => Promise<void>,
): Promise<unknown> {
  switch (operation.kind) {
    case 'move':
      return client.moveFile(operation.path, operation.destination)
    case 'copy':
      return client.copyFile(operation.path, operation.destination)
    case 'delete':
      return client.deleteFile(operation.path)
    case 'trash':
      return trash(operation.path)
    case 'create-file':
      return client.createFile(operation.path)
    case 'create-directory':
      return client.createDirectory(operation.path)
  }
}

/** The old entry goes only once the new one stands beside it, under a hidden name. */
async function replace(
  removal: FileOperation,
  transfer: Transfer,
  attempt: Attempt,
): Promise<[FileOperationResult, FileOperationResult]> {
  const hidden = childFilePath(parentFolderPath(transfer.destination), `.quilfen-${randomUUID()}`)
  const transferError = await attempt({ ...transfer, destination: hidden })
  if (transferError !== undefined) {
    return [
      { operation: removal, canceled: true },
      outcome(transfer, transferError.replaceAll(hidden, transfer.destination)),
    ]
  }

  const removalError = await attempt(removal)
  const error =
    removalError ?? (await attempt({ kind: 'move', path: hidden, destination: transfer.destination }))
  if (error === undefined) return [{ operation: removal }, { operation: transfer }]

  // After a move the hidden entry is the only one there is of the source.
  const isTakenBack = !(await attempt(
    transfer.kind === 'move'
      ? { kind: 'move', path: hidden, destination: transfer.path }
      : { kind: 'delete', path: hidden },
  ))
  const removed = outcome(removal, removalError)
  if (!isTakenBack) return [removed, outcome(transfer, `The item was left at ${hidden}`)]
  return [
    removed,
    removalError === undefined ? outcome(transfer, error) : { operation: transfer, canceled: true },
  ]
}

function outcome(operation: FileOperation, error: string | undefined): FileOperationResult {
  return error === undefined ? { operation } : { operation, error }
}
