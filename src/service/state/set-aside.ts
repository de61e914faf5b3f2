import { renameSync } from 'node:fs'

/** For a stored file that cannot be read. It is never overwritten: somebody may still get something out of it. */
export function setAside(path: string, reason: unknown): void {
  const aside = `${path}.unreadable-${Date.now()}`
  console.error(`Cannot read ${path}. It is kept as ${aside}:`, reason)
  renameSync(path, aside)
}
