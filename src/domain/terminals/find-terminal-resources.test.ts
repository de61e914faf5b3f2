/*
 * Pins what `findTerminalResources` reads out of one line of terminal output. Each resource that
 * it returns has a list of candidates, which are different readings of the same text, and the
 * index of the preferred one. The first table checks the preferred reading of every resource in a
 * line, the second checks all readings of a line's first resource in their order, and the last
 * test covers very long lines.
 */
import { expect, test } from 'vitest'
import { findTerminalResources } from './find-terminal-resources'

/** Lines as programs print them, with what their links open while nothing has been looked up. */
const lines: [line: string, ...opened: string[]][] = [
  // Compilers and linters
  ["src/app.ts(12,5): error TS2304: Cannot find name 'x'.", 'src/app.ts'],
  ["src/app.ts:12:5 - error TS2304: Cannot find name 'x'.", 'src/app.ts'],
  ['main.c:3:10: fatal error: missing.h: No such file or directory', 'main.c', 'missing.h'],
  ["main.c: In function 'main':", 'main.c'],
  ['/usr/bin/ld: /tmp/ccX1.o: in function `main:', '/usr/bin/ld', '/tmp/ccX1.o'],
  ['  --> src/main.rs:12:9', 'src/main.rs'],
  ["thread 'main' panicked at src/main.rs:2:5:", 'src/main.rs'],
  ['./pkg/server.go:41:2: undefined: foo', './pkg/server.go'],
  ['App.cs(12): error CS0103: The name does not exist', 'App.cs'],
  ['error[E0425]: cannot find value `x` in this scope'],
  ['  12:5  error  "x" is not defined  no-undef'],
  // Stack traces and test runners
  ['  File "/home/mia/my app/views.py", line 27, in index', '/home/mia/my app/views.py'],
  ['    at Object.<anonymous> (/home/mia/app/index.js:10:7)', '/home/mia/app/index.js'],
  ['    at file:///home/mia/my%20app/index.mjs:3:9', '/home/mia/my app/index.mjs'],
  ["Error: Cannot find module './missing' (required by lib/load.js)", './missing', 'lib/load.js'],
  [' ❯ src/app.test.ts:14:22', 'src/app.test.ts'],
  ['FAILED tests/test_app.py::test_index[a-1] - AssertionError', 'tests/test_app.py'],
  // Git and build tools
  ['	new file:   docs/guide.md', 'docs/guide.md'],
  [' src/app.ts | 4 ++--', 'src/app.ts'],
  ['diff --git a/src/app.ts b/src/app.ts', 'a/src/app.ts', 'b/src/app.ts'],
  ['[INFO] Building jar: /home/mia/app/target/app-1.0.jar', '/home/mia/app/target/app-1.0.jar'],
  ['npm warn deprecated glob@7.2.3: Glob versions prior to v9 are no longer supported'],
  ['Author: Mia <mia@a.com>'],
  ['Swp[      0K/0K]'],
  [
    '[12/340] built 0.5.70 in 2.31s, 0.8G/16G free; kept 1.txt, 2026/ and lib.so.6',
    '1.txt',
    '2026/',
    'lib.so.6',
  ],
  ['--config=build/vite.config.ts', 'build/vite.config.ts'],
  ['  ➜  Local:   http://localhost:5173/', 'http://localhost:5173/'],
  ['// Three declines are final.'],
  ['/** Three declines are final */'],
  ['<Notice><br/><Retry order={order} /></Notice> <src/a.ts>', 'src/a.ts'],
  // Sentences of agents and people
  ['● Update(src/app.ts)', 'src/app.ts'],
  ['Changed README.md, src/a.ts and b.ts. E.g. this, i.e. that.', 'README.md', 'src/a.ts', 'b.ts'],
  ['I wrote `src/app.ts` and “docs/my notes.md”.', 'src/app.ts', 'docs/my notes.md'],
  ['Open it (see src/app.ts:12:5).', 'src/app.ts'],
  ['Wrote dist/ and build/', 'dist/', 'build/'],
  ["Dans l'index.ts et l'autre.ts", 'index.ts', 'autre.ts'],
  ['The copy is called /tmp/report(1).pdf', '/tmp/report(1).pdf'],
  ['Listening on http://127.0.0.1:8080.', 'http://127.0.0.1:8080'],
  ['See https://a.com/b (or https://a.com/c).', 'https://a.com/b', 'https://a.com/c'],
  ['https://en.wikipedia.org/wiki/Rust_(language), too', 'https://en.wikipedia.org/wiki/Rust_(language)'],
  ['https://a.com/b에서 확인하세요', 'https://a.com/b'],
  ['src/main.ts를 열어 확인하세요', 'src/main.ts'],
  ['/tmp/파일에서 오류가 발생했습니다', '/tmp/파일'],
  [':codex-file-citation{path="/tmp/my \\"notes\\".md" line=1} done', '/tmp/my "notes".md'],
  [':codex-file-citation{path=/tmp/a.md}'],
  // Addresses of other kinds
  ['quilfen://open?path=%2Ftmp%2Fa%20b.txt', '/tmp/a b.txt'],
  ['quilfen://run?path=/tmp/a.txt'],
  ['file://other-host/x file:///tmp/x?y see:/tmp mailto:mia@a.com'],
]

// Each line is a test of its own, named by its text. A row with nothing after the line expects an
// empty result, as for "12:5  error", where a position stands without a file. The comparison
// covers order and number, so a resource found twice or out of turn fails as well.
for (const [line, ...opened] of lines) {
  test(line, () => {
    // `preferred` is an index and need not be 0. The candidates run from long to short, so for
    // "src/app.ts:12:5" the reading with the position can come first, while the one expected here
    // is "src/app.ts".
    const found = findTerminalResources(line).map(({ candidates, preferred }) => candidates[preferred]!.value)
    expect(found).toEqual(opened)
  })
}

/** Where only the machine knows how far a name goes, the readings are tried from the longest to the shortest. */
test.each([
  [
    '/tmp/My Documents/a.txt or not',
    ['/tmp/My Documents/a.txt or not', '/tmp/My Documents/a.txt or', '/tmp/My Documents/a.txt', '/tmp/My'],
  ],
  ['/tmp/my notes /etc', ['/tmp/my notes', '/tmp/my']],
  ['src/a.ts:3:5, too', ['src/a.ts:3:5,', 'src/a.ts:3:5', 'src/a.ts']],
  ['/tmp/a한글', ['/tmp/a한글', '/tmp/a한', '/tmp/a']],
  ['--- a/src/x.ts', ['a/src/x.ts', 'src/x.ts']],
  ['+++ b/Makefile', ['b/Makefile', './Makefile']],
  ['src/x.ts:3:text', ['src/x.ts:3:text', 'src/x.ts']],
  ['src/x.ts:3-9 and src/y.ts', ['src/x.ts:3-9', 'src/x.ts']],
  ['`src/x.ts#L3`', ['src/x.ts#L3', 'src/x.ts']],
  ['@src/x.ts:3', ['@src/x.ts:3', '@src/x.ts', 'src/x.ts']],
])('the readings of "%s"', (line, readings) => {
  expect(findTerminalResources(line)[0]!.candidates.map(({ value }) => value)).toEqual(readings)
})

// The loop has no expectation about results: it is there for the running time. Only the last call
// checks what comes back.
test('the longest lines are read in a moment, longer ones not at all', () => {
  // Each part is repeated to fill at most 32,768 characters. `repeat` drops the fraction, so "/a "
  // comes 10,922 times and makes 32,766. The parts offer very many places where a name, a
  // quotation or a bracket might begin or end, which is where a search that starts over at each of
  // them would become slow.
  for (const part of ['a', 'a.', 'a:', '(', "'a.b ", '/a ', 'a/b c ']) {
    findTerminalResources(part.repeat(32_768 / part.length))
  }
  // The path and the blanks make 32,774 characters. The result is empty although "/tmp/a" stands
  // at the very start, so the length of the whole line counts and not that of the path.
  expect(findTerminalResources(`/tmp/a${' '.repeat(32_768)}`)).toEqual([])
})
