import { existsSync, realpathSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * The words of a start, as another process can take them: paths begin at the root. What begins with a scheme is an
 * address, unless there is a file of that name. An empty word, such as a script's unset variable, names nothing.
 * Shells also tell by which links they have come to the folder.
 */
export function absoluteWords(words: readonly string[], folder: string, linkedFolder = folder): string[] {
  return words.filter(Boolean).map(word => {
    if (word.startsWith('-')) return word
    if (/^file:\/\//i.test(word) && URL.canParse(word)) return pathOfAddress(word)
    const path = resolve(folder, word)
    if (/^[a-z][a-z\d+.-]+:/i.test(word) && !existsSync(path)) return word
    const linkedPath = resolve(linkedFolder, word)
    return isSamePlace(linkedPath, path) ? linkedPath : path
  })
}

/** The shell's folder may be an old one, and ".." leads elsewhere from a link. */
function isSamePlace(linkedPath: string, path: string): boolean {
  if (linkedPath === path) return true
  return existsSync(linkedPath) && existsSync(path) && realpathSync(linkedPath) === realpathSync(path)
}

/** Of another host, or with a coded slash, it is none. It then stays what it is, and is refused like one. */
function pathOfAddress(address: string): string {
  try {
    return resolve(fileURLToPath(address))
  } catch {
    return address
  }
}
