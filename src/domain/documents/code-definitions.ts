import { extensionOf } from '../files/content-type'
import type { CodeSearchMatch, CodeSearchRule } from '../files/file-records'
import { parentFolderPath } from '../files/paths'
import {
  type DefinitionKind,
  type DefinitionLanguageId,
  type DefinitionPattern,
  definitionPatterns,
} from './definition-patterns'
import { isIdentifier, wordColumn } from './identifiers'

export interface DefinitionLanguage {
  id: DefinitionLanguageId
  name: string
  extensions: string[]
}

export interface DefinitionRule {
  language: DefinitionLanguage
  patterns: DefinitionPattern[]
}

/** A line that looks like a definition. Patterns can be wrong, so the user chooses among several. */
export interface DefinitionCandidate {
  path: string
  /** From 1. */
  line: number
  /** From 0. */
  column: number
  kind: DefinitionKind
  /** The language's name. */
  language: string
  signature: string
}

const DEFINITION_LANGUAGES: DefinitionLanguage[] = [
  { id: 'python', name: 'Python', extensions: ['py', 'pyi', 'pyw'] },
  {
    id: 'typescript',
    name: 'TypeScript/JavaScript',
    extensions: ['ts', 'tsx', 'mts', 'cts', 'js', 'jsx', 'mjs', 'cjs'],
  },
  { id: 'rust', name: 'Rust', extensions: ['rs'] },
  {
    id: 'cpp',
    name: 'C/C++',
    extensions: ['c', 'h', 'cc', 'cpp', 'cxx', 'c++', 'hpp', 'hh', 'hxx', 'ipp', 'inl'],
  },
  { id: 'go', name: 'Go', extensions: ['go'] },
]

const STATEMENT_PREFIX =
  /^\s*(?:return|else|case|throw|new|delete|goto|co_return|co_await|co_yield|await|yield)\b/
/** The patterns backtrack: a whole line of a minified file would hold up every terminal of the window. */
const SEARCHED_LENGTH = 1000
const SIGNATURE_LENGTH = 200

export function definitionLanguageFor(path: string): DefinitionLanguage | undefined {
  const extension = extensionOf(path)
  return DEFINITION_LANGUAGES.find(({ extensions }) => extensions.includes(extension))
}

/** One for each language, and none for a word that cannot be defined. */
export function definitionRules(word: string): DefinitionRule[] {
  if (!isIdentifier(word)) return []
  return DEFINITION_LANGUAGES.map(language => ({ language, patterns: definitionPatterns(language.id, word) }))
}

export function codeSearchRule({ language, patterns }: DefinitionRule): CodeSearchRule {
  return { extensions: language.extensions, patterns: patterns.map(({ source }) => source) }
}

/** Searches one file as the service searches a project. */
export function findDefinitionsInText(path: string, text: string, word: string): DefinitionCandidate[] {
  const rules = definitionRules(word)
  const rule = rules.findIndex(({ language }) => language === definitionLanguageFor(path))
  const expressions = rules[rule]?.patterns.map(({ source }) => new RegExp(source, 'u')) ?? []
  return text.split(/\r?\n/).flatMap((wholeLine, index) => {
    const line = wholeLine.slice(0, SEARCHED_LENGTH)
    if (wordColumn(line, word) < 0) return []
    const pattern = expressions.findIndex(expression => expression.test(line))
    return definitionCandidate({ path, line: index + 1, text: line, rule, pattern }, rules, word) ?? []
  })
}

export function definitionCandidate(
  { path, line, text, ...indexes }: CodeSearchMatch,
  rules: readonly DefinitionRule[],
  word: string,
): DefinitionCandidate | undefined {
  const rule = rules[indexes.rule]
  const kind = rule?.patterns[indexes.pattern]?.kind
  const column = wordColumn(text, word)
  if (!rule || !kind || column < 0 || isCall(rule.language, kind, text)) return undefined
  return {
    path,
    line,
    column,
    kind: kind === 'function' && isMethod(rule.language, text) ? 'method' : kind,
    language: rule.language.name,
    signature: text.trim().slice(0, SIGNATURE_LENGTH),
  }
}

/** The likeliest first: of the same language, in the same file, with a body, nearby. */
export function rankDefinitions(
  candidates: readonly DefinitionCandidate[],
  fromPath: string,
): DefinitionCandidate[] {
  const language = definitionLanguageFor(fromPath)?.name
  const folder = fromPath.slice(0, fromPath.lastIndexOf('/') + 1)
  const merits: ((candidate: DefinitionCandidate) => boolean | number)[] = [
    candidate => candidate.language === language,
    ({ path }) => path === fromPath,
    ({ kind }) => kind !== 'declaration',
    ({ path }) => commonPrefixLength(path, folder),
  ]
  const byPlace = new Map(candidates.map(candidate => [`${candidate.path}\0${candidate.line}`, candidate]))
  return [...byPlace.values()].sort(
    (one, other) =>
      merits.map(merit => Number(merit(other)) - Number(merit(one))).find(Boolean) ??
      (one.path.localeCompare(other.path) || one.line - other.line),
  )
}

/** The project for a file inside it, else the file's own folder. */
export function definitionSearchFolder(path: string, projectRoot: string | undefined): string {
  const root = projectRoot?.replace(/\/+$/, '')
  return root && path.startsWith(`${root}/`) ? root : parentFolderPath(path)
}

/** In C, "return name(…)" has the shape of a type and a function. */
function isCall({ id }: DefinitionLanguage, kind: DefinitionKind, text: string): boolean {
  return id === 'cpp' && (kind === 'function' || kind === 'declaration') && STATEMENT_PREFIX.test(text)
}

function isMethod({ id }: DefinitionLanguage, text: string): boolean {
  return id === 'go' ? /^func\s+\(/.test(text) : (id === 'python' || id === 'rust') && /^\s/.test(text)
}

function commonPrefixLength(one: string, other: string): number {
  let length = 0
  while (length < one.length && one[length] === other[length]) length++
  return length
}
