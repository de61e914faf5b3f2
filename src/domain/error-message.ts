/** What a failure says. Not everything that is thrown is an error. */
export function errorMessage(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure)
}
