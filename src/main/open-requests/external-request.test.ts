/*
 * Checks against a real folder tree how paths, web addresses and typed words become open requests.
 * The tree is built once, before the tests, and holds a repository, a folder whose .git is a file,
 * a folder outside both, and links. The tests only read it, so their order does not matter.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { afterAll, expect, test } from 'vitest'
import { absoluteWords } from './command-words'
import { externalFileRequest, externalWebRequest } from './external-request'

/**
 * Resolved at once, because a file reached through a link into a repository gets the real root. If
 * the temporary folder were itself behind a link, the expected paths would not match.
 */
const folder = realpathSync(mkdtempSync(join(tmpdir(), 'open-')))
afterAll(() => rmSync(folder, { recursive: true }))

for (const path of ['.git', 'shop/.git', 'shop/src', 'linked/src', 'loose folder']) {
  mkdirSync(join(folder, path), { recursive: true })
}
// The .git at the top stays empty and so makes no repository; otherwise "loose folder" would open
// as the whole tree. HEAD makes one of shop, and the plain file does so for linked.
for (const path of [
  'shop/.git/HEAD',
  'shop/src/a.ts',
  'linked/.git',
  'linked/src/b.ts',
  'loose folder/c:d.txt',
]) {
  writeFileSync(join(folder, path), '')
}
symlinkSync('shop/src', join(folder, 'link'))
symlinkSync('shop', join(folder, 'my shop'))

// For link/a.ts no folder on the way up resolves to shop, since link leads to shop/src, so the
// real names are used. From "my shop/src" one step up reaches shop itself, and the link's name
// stays.
test.each([
  ['shop/src', 'shop/src', null],
  ['link', 'link', null],
  ['link/a.ts', 'shop', 'shop/src/a.ts'],
  ['my shop/src/a.ts', 'my shop', 'my shop/src/a.ts'],
  ['linked/src/b.ts', 'linked', 'linked/src/b.ts'],
  ['loose folder/c:d.txt', 'loose folder', 'loose folder/c:d.txt'],
])('%s opens the workspace %s with the file %s', async (path, root, file) => {
  expect(await externalFileRequest(join(folder, path))).toEqual({
    id: expect.any(String),
    kind: 'workspace',
    rootPath: join(folder, root),
    filePath: file && join(folder, file),
  })
})

test.each([
  ['shop', 'Select a local file or folder.'],
  ['/dev/null', 'Only regular files and folders can open as a workspace.'],
  [join(folder, 'gone'), 'ENOENT'],
])('%s is refused: %s', async (path, reason) => {
  await expect(externalFileRequest(path)).rejects.toThrow(reason)
})

test('only addresses of the web are taken, up to a length', () => {
  // The part before the letters has 16 characters, which makes exactly 8192; one more letter is
  // refused below.
  const longest = `http://site.org/${'a'.repeat(8192 - 16)}`
  expect(externalWebRequest(longest)).toMatchObject({ kind: 'browser', url: longest })
  expect(externalWebRequest('HTTPS://Site.org')).toMatchObject({ url: 'https://site.org/' })
  for (const address of [`${longest}a`, 'mailto:a@b.org', 'file:///etc', 'no address']) {
    expect(() => externalWebRequest(address)).toThrow('Only HTTP and HTTPS links')
  }
})

test('the words of a start name paths from the root on, wherever they were typed', () => {
  const typed = join(folder, 'loose folder')
  const words = [
    '--set-up',
    '',
    '.',
    '../shop',
    'c:d.txt',
    `${pathToFileURL(typed)}/`,
    'https://site.org',
    'mailto:a@b',
  ]
  expect(absoluteWords(words, typed)).toEqual([
    ...['--set-up', typed, join(folder, 'shop'), join(typed, 'c:d.txt'), typed],
    ...['https://site.org', 'mailto:a@b'],
  ])
  // From the link, ".." gives the top folder, but from the real folder it gives shop. The two
  // differ, so the real one counts.
  const [source, linked] = [join(folder, 'shop/src'), join(folder, 'link')]
  expect(absoluteWords(['.', 'a.ts', '..'], source, linked)).toEqual([
    ...[linked, join(linked, 'a.ts'), join(folder, 'shop')],
  ])
  expect(absoluteWords(['.'], source, typed)).toEqual([source])
})
