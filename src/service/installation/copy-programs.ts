import { constants, copyFileSync, cpSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join, relative } from 'node:path'
import { programFolder } from './program-folder'

const KEEPER = 'quilfen-session-keeper'

/** Fills a folder with this build's programs, and with the Node.js that runs them. */
export function copyPrograms(folder: string, keeperPath: string): void {
  cpSync(programFolder(), folder, { recursive: true })
  copyFileSync(keeperPath, join(folder, KEEPER))
  copyFileSync(process.execPath, join(folder, 'node'), constants.COPYFILE_FICLONE)
}

/** Whether `copyPrograms` would change nothing. Node.js is too large to be read for that. */
export function holdsPrograms(folder: string, keeperPath: string): boolean {
  const looksLike = (source: string, name: string) => {
    const { size, mode } = statSync(join(folder, name))
    const wanted = statSync(source)
    return size === wanted.size && mode === wanted.mode
  }
  const holds = (source: string, name: string) =>
    looksLike(source, name) && readFileSync(source).equals(readFileSync(join(folder, name)))
  try {
    return (
      looksLike(process.execPath, 'node') &&
      holds(keeperPath, KEEPER) &&
      programFiles().every(path => holds(path, relative(programFolder(), path)))
    )
  } catch {
    // What is missing or cannot be read is copied.
    return false
  }
}

function programFiles(): string[] {
  return readdirSync(programFolder(), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
}
