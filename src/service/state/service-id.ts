import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/** Made once. Saved servers are bound to it, so nothing but a missing file makes another one. */
export function readServiceId(path: string): string {
  try {
    return readFileSync(path, 'utf8').trim()
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
  }
  const serviceId = randomUUID()
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  writeFileSync(`${path}.unfinished`, serviceId, { mode: 0o600, flush: true })
  renameSync(`${path}.unfinished`, path)
  return serviceId
}
