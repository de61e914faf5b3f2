/*
 * Checks the way from a word to its definitions: patterns find candidate lines in a text, ranking
 * orders them, and a folder bounds the search. A table of sample lines serves two tests, one for
 * the kinds found and one that compares two regular expression engines. Finding the word under an
 * offset and placing the popup are checked here, too.
 */
import { RE2JS } from 're2js'
import { expect, test } from 'vitest'
import {
  definitionRules,
  definitionSearchFolder,
  findDefinitionsInText,
  rankDefinitions,
} from './code-definitions'
import { definitionPopupPosition } from './definition-popup-position'
import { identifierAt } from './identifiers'

const find = (path: string, text: string, word = 'it') => findDefinitionsInText(path, text, word)

/** By extension: lines with the kind of "it" that they define, or with none. */
const lines: Record<string, [line: string, kind?: string][]> = {
  py: [
    ['async def it[T](a):', 'function'],
    ['    def it(self):', 'method'],
    ['class it(Base):', 'class'],
    ['type it = int', 'type'],
    ['it: int = 3', 'variable'],
    ['    it = 3'],
    ['it == 3'],
    ['def item():'],
  ],
  TSX: [
    ['export default async function* it<T>(a) {', 'function'],
    ['abstract class it', 'class'],
    ['interface it<T> {', 'interface'],
    ['type it<T> = T', 'type'],
    ['const enum it {', 'enum'],
    ['declare module it {', 'namespace'],
    ['const it = async (a: A): B => a', 'function'],
    ['let it: number = 3', 'variable'],
    ['  private static async it<T>(a: T): Promise<T> {', 'method'],
    ['  it?: a => a', 'method'],
    ['  it(a);'],
    ['const $it = it'],
  ],
  rs: [
    ['pub fn it<T>(a: T) {', 'function'],
    ['    fn it(&self) {', 'method'],
    ['pub struct it;', 'struct'],
    ['enum it {', 'enum'],
    ['trait it: Sized {', 'trait'],
    ['union it {', 'type'],
    ['mod it;', 'module'],
    ['static mut it: u8 = 0;', 'constant'],
    ['macro_rules! it {', 'macro'],
    ['let a = it();'],
  ],
  'c++': [
    ['# define it(a) a', 'macro'],
    ['class API_2 it final : Base {', 'class'],
    ['enum class it', 'class'],
    ['typedef void (*it)(int);', 'type'],
    ['typedef unsigned long it;', 'type'],
    ['using it = int;', 'type'],
    ['namespace it {', 'namespace'],
    ['const std::map<a, b> &Box<T>::it(int a) {', 'function'],
    ['  virtual int it(int a) const noexcept override;', 'declaration'],
    ['  return it(a);'],
    ['struct it *next;'],
  ],
  go: [
    ['func it[T any](a T) {', 'function'],
    ['func (b *Box) it() {', 'method'],
    ['type it struct {', 'type'],
    ['\tconst it = 3', 'variable'],
    ['\tdefer it()'],
  ],
  txt: [['def it():']],
}

// The lines of one extension form a single file, so a line's number leads back to its case. Lines
// without a kind must yield nothing, and `txt` has no language at all.
test.each(Object.entries(lines))('definitions in a file with the extension %s', (extension, cases) => {
  const found = find(`/a.${extension}`, cases.map(([line]) => line).join('\r\n'))
  expect(found.map(({ line, kind }) => [cases[line - 1]![0], kind])).toEqual(cases.filter(([, kind]) => kind))
})

// RE2 works without backtracking and knows neither lookaround nor backreferences, so a pattern
// that uses them already fails to compile here. Each pattern is tried on the lines of all
// languages, not just its own.
test("the service's engine reads the patterns as the page does", () => {
  const texts = Object.values(lines).flatMap(cases => cases.map(([line]) => line))
  for (const { source } of definitionRules('it').flatMap(({ patterns }) => patterns)) {
    const [linear, own] = [RE2JS.compile(source), new RegExp(source, 'u')]
    expect(texts.filter(text => linear.test(text))).toEqual(texts.filter(text => own.test(text)))
  }
})

// The dollar sign is special in a pattern and has to be escaped. A line gives one candidate, whose
// column is the first whole occurrence: 16, past the longer `$a$b` at 6. Offset 8 is just behind
// `a$_1` and still finds it, while `if` and the `b` of `2b` give nothing.
test('a name is taken as a whole and literally, and control words are no names', () => {
  expect(find('/a.js', 'const $a$b = 1, $a$ = 2; let $a$ = 3', '$a$')).toMatchObject([{ column: 16 }])
  const words = [0, 4, 8, 9, 13].map(offset => identifierAt('if (a$_1) + 2b', offset)?.word)
  expect(words).toEqual([undefined, 'a$_1', 'a$_1', undefined, undefined])
})

// Each merit outweighs those after it. The declaration in `main.c` leads because it is in the same
// file, `a.h` is nearer than `/p/lib` but lacks a body, and the Python function comes last despite
// having one.
test('the same language ranks first, then the same file, bodies and near folders', () => {
  const expected = [
    ['/p/src/main.c', 'int it();'],
    ['/p/src/z.c', 'int it() {'],
    ['/p/lib/a.c', 'int it() {'],
    ['/p/lib/b.c', 'int it() {'],
    ['/p/src/a.h', 'int it();'],
    ['/p/src/a.py', 'def it():'],
  ].flatMap(([path, text]) => find(path!, text!))
  // Every candidate goes in twice and in the wrong order, so this also proves that the same path
  // and line are listed once.
  expect(rankDefinitions([...expected.toReversed(), ...expected], '/p/src/main.c')).toEqual(expected)
})

// A root counts with or without its trailing slash, and only up to a whole folder name: `/p` does
// not contain `/pp/src/a.c`.
test.each([
  ['/p/src/a.c', '/p/', '/p'],
  ['/pp/src/a.c', '/p', '/pp/src'],
  ['/a.c', undefined, '/'],
])('%s in the project %s is searched from %s', (path, root, folder) => {
  expect(definitionSearchFolder(path, root)).toBe(folder)
})

// The popup is 480 by 200 in an editor 600 wide. It goes 4 below the anchor if it fits (40 + 4 =
// 44), else above it (300 - 4 - 200 = 96). With room for neither it keeps 8 from the bottom (250 -
// 200 - 8 = 42), and in an editor lower than itself 8 from the top. To the right it stops at 600 -
// 480 - 8 = 112.
test.each([
  [{ left: 50, top: 20, bottom: 40 }, 400, { left: 50, top: 44 }],
  [{ left: 500, top: 300, bottom: 320 }, 400, { left: 112, top: 96 }],
  [{ left: 0, top: 100, bottom: 120 }, 250, { left: 8, top: 42 }],
  [{ left: 0, top: 50, bottom: 70 }, 100, { left: 8, top: 8 }],
])('the popup at %o stays inside an editor %i high', (anchor, height, position) => {
  expect(definitionPopupPosition(anchor, { width: 480, height: 200 }, { width: 600, height })).toEqual(
    position,
  )
})
