import { comparableText } from '../comparable-text'

/**
 * How well an entry fits a search by name: the lower the better, and undefined unless every word of the query occurs
 * in its path. The path starts at the searched folder.
 */
export function fileRanking(query: string): (path: string) => number | undefined {
  const words = comparableText(query).split(/\s+/).filter(Boolean)
  const names = words.map(lastSegment)
  return path => {
    const text = comparableText(path)
    if (!words.every(word => text.includes(word))) return undefined
    const name = lastSegment(text)
    const fits = names.map(word => nameFit(name, word))
    const wordsElsewhere = fits.filter(fit => fit === ELSEWHERE).length
    return Math.min(...fits) * (words.length + 1) + wordsElsewhere
  }
}

const ELSEWHERE = 4

function nameFit(name: string, word: string): number {
  if (name === word) return 0
  if (name.startsWith(`${word}.`)) return 1
  if (name.startsWith(word)) return 2
  return name.includes(word) ? 3 : ELSEWHERE
}

function lastSegment(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1)
}
