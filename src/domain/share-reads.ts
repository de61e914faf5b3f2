/**
 * Lets callers share a read without ever answering them with a state older than their call: whoever asks while
 * one runs gets the next, which starts when that one ends.
 */
export function shareReads<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let running: Promise<Value> | undefined
  let following: Promise<Value> | undefined

  const start = (): Promise<Value> => {
    following = undefined
    running = read().finally(() => {
      running = undefined
    })
    return running
  }

  return () => {
    if (!running && !following) return start()
    following ??= running!.then(start, start)
    return following
  }
}

/** The same for reads of many things, each of which has its own turns. */
export function shareReadsOf<Value>(read: (id: string) => Promise<Value>): (id: string) => Promise<Value> {
  const reads = new Map<string, () => Promise<Value>>()
  return id => {
    const share = reads.get(id) ?? shareReads(() => read(id))
    reads.set(id, share)
    return share()
  }
}

/** For what stays as it is: it is read until that succeeds, and then no more. */
export function readUntilKnown<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let known: Promise<Value> | undefined
  return () => {
    known ??= read().catch(error => {
      known = undefined
      throw error
    })
    return known
  }
}
