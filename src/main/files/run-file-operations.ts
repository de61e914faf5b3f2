import { randomUUID } from 'node:crypto'
import { errorMessage } from '../../domain/error-message'
import {
  type FileOperation,
  type FileOperationResult,
  removesFilePath,
} from '../../domain/files/file-operations'
import { baseName, childFilePath, parentFolderPath } from '../../domain/files/paths'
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
      results.push(...(await replace(operation, next, attempt, client)))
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
  client: ServiceClient,
): Promise<[FileOperationResult, FileOperationResult]> {
  const hidden = hiddenPathFor(transfer.destination)
  // After a move the hidden entry is the only one there is of the source.
  const takeBack = async () =>
    undefined ===
    (await attempt(
      transfer.kind === 'move'
        ? { kind: 'move', path: hidden, destination: transfer.path }
        : { kind: 'delete', path: hidden },
    ))

  const transferError = await attempt({ ...transfer, destination: hidden })
  if (transferError !== undefined) {
    // A move to another disk can fail after its copy, and a lost connection hides how far it came.
    const isLeft = (await mayExist(hidden, client)) && !(await takeBack())
    const error = isLeft
      ? `The item, or a part of it, may have been left at ${hidden}`
      : transferError.replaceAll(hidden, transfer.destination)
    return [{ operation: removal, canceled: true }, outcome(transfer, error)]
  }

  const removalError = await attempt(removal)
  const error =
    removalError ?? (await attempt({ kind: 'move', path: hidden, destination: transfer.destination }))
  if (error === undefined) return [{ operation: removal }, { operation: transfer }]

  const removed = outcome(removal, removalError)
  if (!(await takeBack())) return [removed, outcome(transfer, `The item was left at ${hidden}`)]
  return [
    removed,
    removalError === undefined ? outcome(transfer, error) : { operation: transfer, canceled: true },
  ]
}

/** Whoever finds it after a crash can tell what it is. Fifty characters keep the name short enough. */
function hiddenPathFor(path: string): string {
  const name = [...baseName(path)].slice(0, 50).join('')
  return childFilePath(parentFolderPath(path), `.quilfen-${randomUUID().slice(0, 8)}-${name}`)
}

/** The service's failures have names of their own. Any other leaves the question open. */
function mayExist(path: string, client: ServiceClient): Promise<boolean> {
  return client.statPath(path).then(Boolean, ({ name }: Error) => name === 'Error')
}

function outcome(operation: FileOperation, error: string | undefined): FileOperationResult {
  return error === undefined ? { operation } : { operation, error }
}
