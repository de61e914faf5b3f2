import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { setAside } from './set-aside'

/** Made once. Saved servers are bound to it, so nothing but a missing or empty file makes another one. */
export function readServiceId(path: string): string {
  try {
    const stored = readFileSync(path, 'utf8').trim()
    if (stored !== '') return stored
    setAside(path, 'It is empty.')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
  }
  const serviceId = randomUUID()
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  writeFileSync(`${path}.unfinished`, serviceId, { mode: 0o600, flush: true })
  renameSync(`${path}.unfinished`, path)
  return serviceId
}
