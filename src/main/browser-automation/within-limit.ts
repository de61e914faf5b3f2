/** A page with an endless script answers nothing. */
const PAGE_LIMIT_MS = 10_000

/** Rejects when a page does not answer in time. */
export async function withinLimit<Value>(answer: Promise<Value>, limitMs = PAGE_LIMIT_MS): Promise<Value> {
  let timer: NodeJS.Timeout | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () => reject(new Error('The page does not answer. Reload it or navigate elsewhere.')),
      limitMs,
    )
  })
  return Promise.race([answer, tooLate]).finally(() => clearTimeout(timer))
}
