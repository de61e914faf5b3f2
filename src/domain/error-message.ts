/** Not everything that is thrown is an error. */
export function toError(failure: unknown): Error {
  return failure instanceof Error ? failure : new Error(String(failure))
}

/** By the codes of the system, whose own words would tell nobody what to do. */
export const DISK_FAILURES: Record<string, string> = {
  EDQUOT: 'No space left on the disk',
  ENOSPC: 'No space left on the disk',
  EROFS: 'The disk is read-only',
}

/** What a failure says. */
export function errorMessage(failure: unknown): string {
  const { message, syscall, code }: Error & { syscall?: string; code?: string } = toError(failure)
  return (syscall && code && DISK_FAILURES[code]) || message
}

/** The same for people, without the code in front by which programs know the failure. */
export function shownErrorMessage(failure: unknown): string {
  return errorMessage(failure).replace(/^[A-Z][A-Z0-9_]+: (?=.)/, '')
}
