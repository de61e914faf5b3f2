import { existsSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * The words of a start, as another process can take them: paths begin at the root. What begins with a scheme is an
 * address, unless there is a file of that name. An empty word, such as a script's unset variable, names nothing.
 */
export function absoluteWords(words: readonly string[], folder: string): string[] {
  return words.filter(Boolean).map(word => {
    if (word.startsWith('-')) return word
    if (/^file:\/\//i.test(word) && URL.canParse(word)) return pathOfAddress(word)
    const path = resolve(folder, word)
    return /^[a-z][a-z\d+.-]+:/i.test(word) && !existsSync(path) ? word : path
  })
}

/** Of another host, or with a coded slash, it is none. It then stays what it is, and is refused like one. */
function pathOfAddress(address: string): string {
  try {
    return fileURLToPath(address)
  } catch {
    return address
  }
}
