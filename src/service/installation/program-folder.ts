import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** Holds everything that the service and the keeper need to run. Each program has a folder of its own in it. */
function folderOf(program: string): string {
  return dirname(dirname(program))
}

/** Each build carries a hash of all its programs. */
export function isSameBuild(program: string, other: string): boolean {
  return folderOf(program) === folderOf(other) || buildOf(program) === buildOf(other)
}

/** Empty when the program's files are gone. */
function buildOf(program: string): string {
  const path = join(folderOf(program), 'build')
  return existsSync(path) ? readFileSync(path, 'utf8') : ''
}

export const programFolder = () => folderOf(process.argv[1]!)
export const ownBuild = () => buildOf(process.argv[1]!)
