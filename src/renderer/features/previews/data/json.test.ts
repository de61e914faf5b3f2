/*
 * Checks the sliced JSON reader against the engine's own, then the flattened tree and the search
 * over what was read. Rows and matches are compared by their pointers, in which '~1' stands for a
 * slash and '~0' for a tilde.
 */
import { expect, test } from 'vitest'
import { dataSearchPattern, jsonAncestorPaths } from '../../../../domain/previews/data-search'
import { flattenJsonTree, type JsonValue, jsonText } from '../../../../domain/previews/json-tree'
import { SearchSlicer } from '../../../kit/find/search-slicer'
import { readJson } from './read-json'
import { searchJson } from './search-json'

const { signal } = new AbortController()
const read = (text: string) => readJson(text, new SearchSlicer(signal))

/**
 * Holds the awkward cases: a repeated name, names that look like indexes, escapes, a number too
 * large to be exact, and a member called '__proto__'.
 */
const DOCUMENT = `{ "b": 1.50, "10": [true, null, {"x": "y\\u0041\\"\\\\"}], "a/b": {"~": []},
  "2": {}, "id": 9007199254740993, "b": "last", "__proto__": {"p": -1e2} }`

/**
 * Writes each row as depth and path, such as '2/10/1', and checks on the way that every path leads
 * back to its index. The root is open in each case.
 */
function rowsOf(value: JsonValue, open: string[]): string[] {
  const rows = flattenJsonTree(value, new Set(['', ...open]))
  return Array.from({ length: rows.count }, (_, index) => {
    const { path, depth } = rows.row(index)
    expect(rows.indexOf(path)).toBe(index)
    return `${depth}${path}`
  })
}

test('a document is read like any other reader does, but numbers keep their digits', async () => {
  const value = await read(DOCUMENT)
  const plain = JSON.parse(DOCUMENT)
  expect(Object.keys(value as object)).toEqual(Object.keys(plain))
  // The '__proto__' member must be a plain member and leave the object's prototype alone.
  expect(Object.getPrototypeOf(value)).toBe(Object.prototype)
  // Taken out because the engine's reader rounds this number, so the two would differ.
  const { id, ...others } = value as Record<string, JsonValue>
  expect(jsonText(id!)).toBe('9007199254740993')
  expect(others['10']).toEqual(plain['10'])
  expect([await read(' "a" '), await read('-0.5'), await read('null')]).toEqual(['a', -0.5, null])
})

test.each([
  '',
  '{',
  '[1,]',
  '{"a":1,}',
  '{"a" 1}',
  '{a:1}',
  '[1 2]',
  '"a',
  '"\n"',
  '"\\x"',
  '01',
  '1.',
  'tru',
  '[1]]',
  "'a'",
])('%j is no JSON', async text => {
  // Makes sure that the engine refuses the text too, so that the case itself is right.
  expect(() => JSON.parse(text)).toThrow()
  await expect(read(text)).rejects.toThrow(SyntaxError)
})

test('the tree shows what is open, and finds a row again by its pointer', async () => {
  const value = await read(DOCUMENT)
  expect(rowsOf(value, [])).toEqual(['0', '1/2', '1/10', '1/b', '1/a~1b', '1/id', '1/__proto__'])
  // The order of the open paths does not matter, and those that are missing or name no container
  // add nothing.
  expect(rowsOf(value, ['/a~1b', '/10/2', '/10', '/missing', '/b', '/closed/inner'])).toEqual(
    '0 1/2 1/10 2/10/0 2/10/1 2/10/2 3/10/2/x 1/b 1/a~1b 2/a~1b/~0 1/id 1/__proto__'.split(' '),
  )
  expect(flattenJsonTree(value, new Set([''])).indexOf('/10/0')).toBe(-1)
  expect(rowsOf('text', [])).toEqual(['0'])
  expect(jsonAncestorPaths('/a/b/c')).toEqual(['', '/a', '/a/b'])
})

test.each([
  ['10', '/10'],
  ['1', '/10 /10/1 /id /__proto__/p'],
  ['YA"', '/10/2/x'],
  ['740993', '/id'],
  ['root', ''],
])('"%s" is found at %s', async (query, expected) => {
  // The search goes through the whole value, whatever is open. The query '1' finds names and
  // values alike, and the root answers to 'root' with its empty path.
  const { matches } = await searchJson(await read(DOCUMENT), dataSearchPattern(query)!, { signal, found: [] })
  expect(matches.join(' ')).toBe(expected)
})

test('what lies too deep to be shown holds no search up', async () => {
  // The nesting is far deeper than recursion could be relied on to follow. The result must say
  // that it is incomplete, although it holds no match.
  const deep = await read(`${'['.repeat(100_000)}"needle"${']'.repeat(100_000)}`)
  const options = { signal, found: [] }
  expect(await searchJson(deep, dataSearchPattern('needle')!, options)).toEqual({
    matches: [],
    truncated: true,
  })
})
