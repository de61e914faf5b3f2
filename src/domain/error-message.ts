/** What a failure says. Not everything that is thrown is an error. */
export function errorMessage(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure)
}

/** The same for people, without the code in front by which programs know the failure. */
export function shownErrorMessage(failure: unknown): string {
  return errorMessage(failure).replace(/^[A-Z][A-Z0-9_]+: (?=.)/, '')
}
