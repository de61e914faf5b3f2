import { execFileSync } from 'node:child_process'
import { constants, copyFileSync, cpSync, readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs'
import { join, relative } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import { NODE_FILE } from '../../domain/service/service-locations'
import { programFolder } from './program-folder'

const KEEPER = 'quilfen-session-keeper'

/** Fills a folder with this build's programs, and with a link to the Node.js that runs them or with a copy of it. */
export function copyPrograms(folder: string, keeperPath: string, nodeElsewhere?: string): void {
  cpSync(programFolder(), folder, { recursive: true, filter: path => path !== carriedNode() })
  copyFileSync(keeperPath, join(folder, KEEPER))
  if (nodeElsewhere) symlinkSync(nodeElsewhere, join(folder, NODE_FILE))
  else copyNode(folder)
}

/** Some builds of Node.js look for the rest of themselves beside them. */
export function copyNode(folder: string): void {
  const path = join(folder, NODE_FILE)
  copyFileSync(process.execPath, path, constants.COPYFILE_FICLONE)
  try {
    execFileSync(path, ['--version'], { stdio: ['ignore', 'ignore', 'pipe'] })
  } catch (error) {
    const words = String((error as { stderr?: Buffer }).stderr ?? '').trim() || errorMessage(error)
    throw new Error(`A copy of ${process.execPath} does not run. ${words}`)
  }
}

/** Whether `copyPrograms` would change nothing. */
export function holdsPrograms(folder: string, keeperPath: string): boolean {
  const holds = (source: string, name: string) =>
    looksLike(source, join(folder, name)) && readFileSync(source).equals(readFileSync(join(folder, name)))
  return (
    holdsNode(folder) &&
    holds(keeperPath, KEEPER) &&
    programFiles().every(path => holds(path, relative(programFolder(), path)))
  )
}

/** Node.js is too large to be read for that. */
export function holdsNode(folder: string): boolean {
  return looksLike(process.execPath, join(folder, NODE_FILE))
}

function looksLike(source: string, path: string): boolean {
  const wanted = statSync(source)
  try {
    const { size, mode } = statSync(path)
    return size === wanted.size && mode === wanted.mode
  } catch {
    // What is missing or out of reach is copied.
    return false
  }
}

function programFiles(): string[] {
  return readdirSync(programFolder(), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter(path => path !== carriedNode())
}

function carriedNode(): string {
  return join(programFolder(), NODE_FILE)
}
