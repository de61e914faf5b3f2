/** Not everything that is thrown is an error. */
export function toError(failure: unknown): Error {
  return failure instanceof Error ? failure : new Error(String(failure))
}

/** What a failure says. */
export function errorMessage(failure: unknown): string {
  return toError(failure).message
}

/** The same for people, without the code in front by which programs know the failure. */
export function shownErrorMessage(failure: unknown): string {
  return errorMessage(failure).replace(/^[A-Z][A-Z0-9_]+: (?=.)/, '')
}
