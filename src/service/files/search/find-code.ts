/*
 * Finds lines of source files that hold a word and fit a pattern. The walk yields paths folder by
 * folder, grep narrows them to files that may hold the word, and those alone are read and tested
 * here. The stages are chained async generators, so returning early also ends the walk.
 */
import { closeSync, fstatSync, openSync, readFileSync } from 'node:fs'
import { RE2JS } from 're2js'
import { errorMessage } from '../../../domain/error-message'
import { extensionOf } from '../../../domain/files/content-type'
import type { CodeSearchMatch, CodeSearchResult, CodeSearchRule } from '../../../domain/files/file-records'
import { invalidArgument } from '../../requests/failure'
import { READ_WITHOUT_WAITING } from '../regular-file'
import { filesHolding } from './files-holding'
import { isStopped, type StopSign, walk } from './walk'

const MOST_MATCHES = 200
const LONGEST_LINE = 1000
const LARGEST_FILE_BYTES = 16 * 1024 * 1024

export async function findCode(
  root: string,
  word: string,
  rules: CodeSearchRule[],
  stop: StopSign,
  silent: Set<string>,
): Promise<CodeSearchResult> {
  // Compiled before the walk begins, so a bad pattern fails the call before any file is read.
  // Flattening keeps the order of rules and then of their patterns, which lets `find` below give
  // the first that fits.
  const patterns = rules.flatMap(({ extensions, patterns }, rule) =>
    patterns.map((source, pattern) => ({ extensions, rule, pattern, expression: compile(source) })),
  )
  const extensions = new Set(rules.flatMap(rule => rule.extensions))
  const matches: CodeSearchMatch[] = []
  for await (const path of filesHolding(word, sourceFiles(root, extensions, stop, silent))) {
    const fitting = patterns.filter(({ extensions }) => extensions.includes(extensionOf(path)))
    for (const [index, line] of readLines(path).entries()) {
      if (isStopped(stop)) return { matches, truncated: true }
      // The cut can split a surrogate pair, so a lone first half at the end is dropped. A word
      // beyond the cut is not found.
      const text = line.slice(0, LONGEST_LINE).replace(/[\ud800-\udbff]$/, '')
      const first = text.includes(word) && fitting.find(({ expression }) => expression.test(text))
      if (!first) continue
      // Only the 201st match sets `truncated`; exactly 200 are a full answer.
      if (matches.length === MOST_MATCHES) return { matches, truncated: true }
      matches.push({ path, line: index + 1, text, rule: first.rule, pattern: first.pattern })
    }
  }
  return { matches, truncated: isStopped(stop) }
}

/** The time of these expressions grows only with the length of the text, whatever the pattern. */
function compile(source: string): RE2JS {
  try {
    return RE2JS.compile(source)
  } catch (error) {
    throw invalidArgument(`A pattern cannot be used: ${errorMessage(error)}`)
  }
}

async function* sourceFiles(
  root: string,
  extensions: Set<string>,
  stop: StopSign,
  silent: Set<string>,
): AsyncGenerator<string[]> {
  for await (const { folder, entries = [] } of walk(root, false, stop, silent)) {
    const sources = entries.filter(entry => entry.isFile() && extensions.has(extensionOf(entry.name)))
    yield sources.map(({ name }) => folder + name)
  }
}

/** None of a file that is gone, cannot be read, is huge or is no text. */
function readLines(path: string): string[] {
  let file: number | undefined
  try {
    file = openSync(path, READ_WITHOUT_WAITING)
    const found = fstatSync(file)
    const text = found.isFile() && found.size <= LARGEST_FILE_BYTES ? readFileSync(file, 'utf8') : ''
    // A byte order mark would keep `^` from fitting the first line, and a leftover "\r" would keep
    // `$` from fitting.
    return text.includes('\0') ? [] : text.replace(/^\ufeff/, '').split(/\r?\n/)
  } catch {
    return []
  } finally {
    if (file !== undefined) closeSync(file)
  }
}
