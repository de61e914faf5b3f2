import { existsSync } from 'node:fs'

/** The Node.js that runs this, or the one in its place: Homebrew removes a version as soon as it has a newer one. */
export function nodeProgram(): string {
  return existsSync(process.execPath) ? process.execPath : 'node'
}
