/** What a find bar shows and does, whatever it searches. */
export interface FindControl {
  open: boolean
  query: string
  /** Whether there is something to search for. */
  active: boolean
  /** Matches found so far. */
  count: number
  /** The index of the current match, -1 for none. */
  current: number
  searching: boolean
  /** From 0 to 1; null when it is not known. */
  progress: number | null
  /** Whether there are more matches than were collected. */
  truncated: boolean
  /** What went wrong. */
  error: string | null
  show(): void
  close(): void
  setQuery(text: string): void
  /** Moves by so many matches, and from the last one to the first. */
  step(delta: number): void
}
