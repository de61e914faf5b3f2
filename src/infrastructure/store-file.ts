import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/** The JSON value in a store's file, or undefined when there is no file. Throws when it is damaged. */
export function readStoreFile(path: string): unknown {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

/** For stores that begin anew when their file is damaged: that counts as none. */
export function readIntactFile(path: string): unknown {
  try {
    return readStoreFile(path)
  } catch {
    return undefined
  }
}

/** Replaces the whole file at once, so that no reader ever meets half of it. */
export function writeStoreFile(path: string, value: unknown, indent = 0): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  const unfinished = `${path}.tmp-${process.pid}`
  try {
    writeFileSync(unfinished, JSON.stringify(value, null, indent), { mode: 0o600 })
    renameSync(unfinished, path)
  } catch (error) {
    rmSync(unfinished, { force: true })
    throw error
  }
}
