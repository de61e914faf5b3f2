/** A single function for all of these, in their order. A second call does nothing. */
export function asOne(...ends: ((() => unknown) | undefined)[]): () => void {
  return () => {
    for (const end of ends.splice(0)) end?.()
  }
}
