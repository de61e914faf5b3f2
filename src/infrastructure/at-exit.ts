const pending = new Set<() => void>()

/** Releases something when this process ends, or earlier when the returned function is called. Either way once. */
export function atExit(release: () => void): () => void {
  const releaseOnce = () => {
    if (!pending.delete(releaseOnce)) return
    if (pending.size === 0) process.off('exit', releaseAll)
    release()
  }
  if (pending.size === 0) process.on('exit', releaseAll)
  pending.add(releaseOnce)
  return releaseOnce
}

function releaseAll(): void {
  for (const release of [...pending]) release()
}
