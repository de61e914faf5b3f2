/**
 * Expected failures, recognised by their words: a failure reaches a page as one text, and some are told
 * apart only there.
 */

export function isEntityNotFoundError(failure: unknown): boolean {
  return /\bENTITY_NOT_FOUND\b|\bentity was not found\b/i.test(failureText(failure))
}

export function isControlLeaseError(failure: unknown): boolean {
  return /CONTROL_LEASE_(?:REQUIRED|STALE)|control lease (?:is )?(?:required|stale)/i.test(
    failureText(failure),
  )
}

/** What was asked may have been done all the same. */
export function isConnectionLostError(failure: unknown): boolean {
  return /\bCONNECTION_LOST\b|no machine is connected/i.test(failureText(failure))
}

/** The layout was changed by somebody else since it was read. */
export function isStaleLayoutError(failure: unknown): boolean {
  const text = failureText(failure)
  return /layout version is stale/i.test(text) || text.includes('STALE_ENTITY_VERSION')
}

export function isNotGitRepositoryError(failure: unknown): boolean {
  return /\bthis is not a git repository\b/i.test(failureText(failure))
}

/** The program that was to be run is not installed on the machine. */
export function isCommandNotFoundError(failure: unknown): boolean {
  return /\bCOMMAND_NOT_FOUND\b|does not know the command\b/i.test(failureText(failure))
}

export function isMissingPathError(failure: unknown): boolean {
  return /ENOENT|no such file or directory|(?:path|file) does not exist/i.test(failureText(failure))
}

/** A new file that has been deleted, for example, has no diff any more. */
export function isOnNeitherSideError(failure: unknown): boolean {
  return /neither the last commit nor the folder has this file/i.test(failureText(failure))
}

/** It has no content that could be copied. */
export function isNotRegularFileError(failure: unknown): boolean {
  return /\bthis is a pipe, a device or a socket\b/i.test(failureText(failure))
}

export function isDestinationExistsTransferError(failure: unknown): boolean {
  return /destination already exists|file already exists at/i.test(failureText(failure))
}

/** The card of the upload tells of it already. */
export function isCanceledTransferError(failure: unknown): boolean {
  return /upload canceled by the user/i.test(failureText(failure))
}

function failureText(failure: unknown): string {
  return failure instanceof Error ? `${failure.name} ${failure.message}` : String(failure)
}
