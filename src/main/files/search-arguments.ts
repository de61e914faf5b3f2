/*
 * Checks the arguments of file and code searches, which come in as unknown values, and hands them
 * back typed or throws. Bad input is refused whole, never trimmed or repaired.
 */
import type { CodeSearchRule } from '../../domain/files/file-records'
import { isPlainRecord } from '../../domain/plain-record'

export function requireQuery(value: unknown): string {
  if (typeof value !== 'string' || value.trim() === '' || value.length > 256) {
    throw new Error('Invalid file search.')
  }
  return value
}

export function requireCodeSearch(word: unknown, rules: unknown): { word: string; rules: CodeSearchRule[] } {
  if (typeof word !== 'string' || !/^[A-Za-z_$][\w$]{0,127}$/.test(word) || !validCodeSearchRules(rules)) {
    throw new Error('Invalid code search.')
  }
  // Only these two fields are carried over, so whatever else a rule held is dropped here.
  return { word, rules: rules.map(({ extensions, patterns }) => ({ extensions, patterns })) }
}

function validCodeSearchRules(rules: unknown): rules is CodeSearchRule[] {
  return isListOf(
    rules,
    16,
    rule => isPlainRecord(rule) && areTexts(rule.extensions, 16) && areTexts(rule.patterns, 512),
  )
}

function areTexts(value: unknown, longest: number): boolean {
  return isListOf(value, 32, text => typeof text === 'string' && text !== '' && text.length <= longest)
}

/**
 * An empty list fails as well: 1 to 16 rules pass, with 1 to 32 texts in each field.
 */
function isListOf(value: unknown, most: number, isItem: (item: unknown) => boolean): boolean {
  return Array.isArray(value) && value.length > 0 && value.length <= most && value.every(isItem)
}
