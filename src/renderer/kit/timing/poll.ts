/**
 * Reads at once, and again some time after each answer, so that questions do not pile up on a slow line. Nothing is
 * told after the end.
 */
export function poll<Value>(
  pauseMs: number,
  read: () => Promise<Value>,
  onRead: (value: Value) => void,
  onFailure: (failure: unknown) => void,
): () => void {
  let isStopped = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const readAndWait = async () => {
    try {
      const value = await read()
      if (!isStopped) onRead(value)
    } catch (failure) {
      if (!isStopped) onFailure(failure)
    }
    if (!isStopped) timer = setTimeout(readAndWait, pauseMs)
  }
  void readAndWait()
  return () => {
    isStopped = true
    clearTimeout(timer)
  }
}
