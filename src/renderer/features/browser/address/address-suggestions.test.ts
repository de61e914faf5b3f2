/*
 * Checks order, duplicates and the limit of `addressSuggestions` against a small history and a
 * fixed clock.
 */
import { expect, test } from 'vitest'
import { addressSuggestions } from './address-suggestions'

const NOW = Date.UTC(2026, 0, 10)
/**
 * The letters become six more pages of `docs.example.org`, and each entry is an hour older than
 * the one before it.
 */
const history = ['docs.example.org/guide', 'example.com/docs', ...'abcdef'].map((address, hours) => ({
  url: `https://${address.length > 1 ? address : `docs.example.org/${address}`}`,
  title: address === 'example.com/docs' ? 'Documents' : '',
  visitedAt: NOW - hours * 3_600_000,
}))
const found = (query: string) => ({
  query,
  values: ['docs', 'docs online', 'docs free', 'docs new', 'docs old'],
})

test('what completes the typed text comes first, then the text itself, and nothing twice', () => {
  // The found value `docs` leads to the same search as the typed text and is dropped. `docs new`
  // and `docs old` fall to the limit of eight.
  const suggestions = addressSuggestions('docs', history, found('docs'), NOW)
  expect(suggestions.map(({ kind, label }) => `${kind} ${label}`)).toEqual([
    'history https://docs.example.org/guide',
    'search docs',
    'history https://docs.example.org/a',
    'history https://docs.example.org/b',
    'history https://docs.example.org/c',
    'history https://docs.example.org/d',
    'search docs online',
    'search docs free',
  ])
  // The values were found for `docs`, another query, so none of them appears.
  expect(addressSuggestions('documents', history, found('docs'), NOW).map(({ label }) => label)).toEqual([
    'documents',
    'Documents',
  ])
  // Its host begins with the typed word, yet the page stays behind the search because it is marked
  // `isUnasked`.
  const unasked = { url: 'https://documents.evil.test/', title: 'Documents', visitedAt: NOW, isUnasked: true }
  expect(addressSuggestions('documents', [unasked], found('docs'), NOW)).toMatchObject([
    { kind: 'search' },
    { kind: 'history' },
  ])
  expect(addressSuggestions('file:///etc/passwd', [], found(''), NOW)).toMatchObject([{ kind: 'search' }])
  expect(addressSuggestions(' ', history, found(''), NOW)).toEqual([])
})
