/*
 * Checks how batches of file operations are named, planned and undone, and where open documents,
 * the workbench layout, the explorer and the keyboard end up after them. Cases are short strings:
 * one helper turns them into operations with their outcomes, and another writes operations back in
 * the same notation, so that a whole batch compares as plain text. The folders, names and listings
 * that the operations meet are made up in the tests.
 */
import { expect, test } from 'vitest'
import { documentLeafId, type WorkbenchLayout, workbenchLeaf } from '../workbench/layout'
import { workbenchLeafIds } from '../workbench/split-tree'
import { fileNameProblem, keepBothFileName } from './file-names'
import {
  createFileOperations,
  type FileOperation,
  type FileOperationResult,
  pathAfterOperations,
  undoFileOperations,
} from './file-operations'
import type { FileEntry } from './file-records'
import { entryBeside, flattenFileTree, locationAfterOperations } from './file-tree'
import type { OpenDocument } from './open-documents'
import { distinctFilePaths, isRootPath, parentFolderPath } from './paths'
import { relocateDocuments, relocateWorkbenchItems } from './relocate-documents'
import { type ConflictChoice, transferOperations, transferPlan } from './transfer-plan'
import { onlyTreePath } from './tree-selection'

/** "move /a /b, delete /c!": what ends in "!" has failed. */
function results(text: string): FileOperationResult[] {
  return text.split(', ').map(part => {
    // The mark comes off before the split, or it would stick to the last path. Paths are cut at
    // blanks, so none in this notation can hold one. An operation with a single path gets an
    // undefined destination, which the cast hides from the type checker.
    const [kind, path, destination] = part.replace(/!$/, '').split(' ')
    return {
      operation: { kind, path, destination } as FileOperation,
      error: part.endsWith('!') ? 'No' : undefined,
    }
  })
}

function written(operations: FileOperation[] | null): string | undefined {
  // A null comes out as undefined, which is what the cases without an undo expect. The trim takes
  // off the blank that a missing destination leaves behind.
  return operations
    ?.map(({ kind, path, destination }) => [kind, path, destination].join(' ').trim())
    .join(', ')
}

test('a folder stands for all that lies in it, and the root is known in every spelling', () => {
  // "/ab" only begins with the same letters as "/a" and does not lie in it, so comparing bare
  // prefixes would lose it.
  expect(distinctFilePaths(['/a/b/c', '/a', '/ab', '/c', '/a'])).toEqual(['/a', '/ab', '/c'])
  expect(distinctFilePaths(['/x', '/'])).toEqual(['/'])
  const spellings = ['/', '//', '/.', '/a/..', '/../..', '/../a', '/a/.', '/...']
  // The first five lead to the root, as ".." cannot climb above it. "/../a" and "/a/." both name
  // "/a", and "/..." is an ordinary name.
  expect(spellings.filter(isRootPath)).toEqual(spellings.slice(0, 5))
})

// Of a nested name only the first part is compared with the siblings: "docs/new.txt" goes into a
// folder, while "notes/new.txt" would need a file to be one. The empty part in "a//b" spoils the
// path as a whole.
test.each([
  ['', undefined],
  ['  ', 'onlySpaces'],
  ['..', 'invalidName'],
  ['a//b', 'invalidPath'],
  ['a/ b', 'edgeSpace'],
  ['docs', 'exists'],
  ['docs/new.txt', undefined],
  ['notes/new.txt', 'notFolder'],
])('the new name "%s" has the problem %s', (name, kind) => {
  const siblings = [
    { name: 'docs', isDirectory: true },
    { name: 'notes', isDirectory: false },
  ]
  expect(fileNameProblem(name, siblings, { nested: true })?.kind).toBe(kind)
})

test('a renamed entry may keep its name but not leave its folder, and copies are numbered', () => {
  const renamed = (name: string) =>
    fileNameProblem(name, [{ name: 'a', isDirectory: false }], { nested: false, current: 'a' })?.kind
  // The entry is among its own siblings, so "a" would count as taken if it were not the current
  // name.
  expect(['a', 'b/c'].map(renamed)).toEqual([undefined, 'slash'])
  // The stem ends at the last dot, so the number goes between "a.tar" and ".gz". A dot at the very
  // start begins no extension, and a folder's dot never does.
  expect(keepBothFileName('a.tar.gz', false, new Set(['a.tar copy.gz']))).toBe('a.tar copy 2.gz')
  expect(keepBothFileName('.env', false, new Set())).toBe('.env copy')
  expect(keepBothFileName('photos.2024', true, new Set())).toBe('photos.2024 copy')
})

test('a nested name makes only the folders that are missing', async () => {
  // Only "/w/a" exists, so the first folder to make is "b", and each one comes before what lies in
  // it.
  const operations = await createFileOperations('/w', 'a/b/c/d', 'create-file', async path => path === '/w/a')
  expect(written(operations)).toBe(
    'create-directory /w/a/b, create-directory /w/a/b/c, create-file /w/a/b/c/d',
  )
})

// Moves that succeeded are turned back from the last to the first, and what was copied or created
// is deleted after them. A new folder is deleted once, along with its contents. A batch with
// something trashed has no undo at all, and neither has one in which nothing succeeded.
test.each([
  ['move /a /b, copy /c /d, move /e /f, move /g /h!', 'move /f /e, move /b /a, delete /d'],
  ['create-directory /w/a, create-file /w/a/f', 'delete /w/a'],
  ['trash /b, move /a /b', undefined],
  ['move /a /b!', undefined],
])('%s is undone by %s', (batch, undo) => {
  expect(written(undoFileOperations(results(batch)))).toBe(undo)
})

// In the third case the old x is trashed and the first new x takes its place, so the second must
// take a copy's name instead of replacing the first. Where the x in the way is itself a source,
// holds one, or is what a moved link leads to, replacing it would destroy what the batch needs,
// and both are kept.
test.each<[kind: 'move' | 'copy', sources: string, choice: ConflictChoice, operations: string]>([
  ['move', '/t/x /a/y', 'keep', 'move /a/y /t/y'],
  ['copy', '/t/x /a/x /a/y', 'skip', 'copy /t/x /t/x copy, copy /a/y /t/y'],
  ['move', '/a/x /b/x', 'replace', 'trash /t/x, move /a/x /t/x, move /b/x /t/x copy'],
  ['move', '/a/x /t/x/y', 'replace', 'move /a/x /t/x copy, move /t/x/y /t/y'],
  ['copy', '/a/x /t/x', 'replace', 'copy /a/x /t/x copy, copy /t/x /t/x copy 2'],
  // "/link" is "/t" by another name, and "a>b" is a link that leads to b.
  ['move', '/link/x /a/y', 'replace', 'move /a/y /t/y'],
  ['copy', '/a/x /link/x/y', 'replace', 'copy /a/x /t/x copy, copy /link/x/y /t/y'],
  ['move', '/a/x>/t/x', 'replace', 'move /a/x /t/x copy'],
])('%s of %s into a folder that holds x, with %s', (kind, paths, choice, expected) => {
  const sources = paths.split(' ').map(path => {
    const [source = '', leadsTo] = path.split('>')
    // The folder is given with links followed, which is how "/link/x" can be seen to lie in the
    // target already and be left out of a move.
    return {
      source,
      isDirectory: false,
      resolvedFolder: parentFolderPath(source).replace('/link', '/t'),
      leadsTo,
    }
  })
  const plan = transferPlan(kind, sources, { path: '/t', resolvedPath: '/t', names: new Set(['x']) })
  expect(written(transferOperations(plan, choice, 'trash'))).toBe(expected)
})

/** A document whose name ends in "*" is unsaved. The first one is the active one. */
test.each([
  ['/a/x /ab/y', 'move /a /b', '/b/x /ab/y', '/b/x /ab/y'],
  ['/a/x /y', 'move /a/x /c/x, delete /c', '/y', '/y'],
  ['/a/x* /y', 'trash /a', '/a/x /y', '/y'],
  ['/x /y', 'move /x /z!, copy /y /z', '/x /y', '/x /y'],
  ['/x /y*', 'move /x /y', '/y', '/y'],
])('documents %s after %s', (open, batch, documentPaths, leafPaths) => {
  // Only the first star is taken off, so a case can have one unsaved document at most.
  const paths = open.replace('*', '').split(' ')
  const documents = paths.map(
    path =>
      ({ file: { logicalPath: path, resolvedPath: path }, dirty: open.includes(`${path}*`) }) as OpenDocument,
  )
  // Unsaved text outlives the trashing of its file: the document stays at its old path, though its
  // leaf leaves the layout. In the last case a file moves onto the path of another open document,
  // and the one that remains must still be unsaved.
  const relocated = relocateDocuments(documents, results(batch))
  expect(relocated.map(({ file }) => file.logicalPath).join(' ')).toBe(documentPaths)
  expect(relocated.some(({ dirty }) => dirty)).toBe(open.includes('*'))

  const layout: WorkbenchLayout = {
    groups: paths.map(path => ({ id: path, root: workbenchLeaf(documentLeafId(path)) })),
    items: paths.map(path => ({ kind: 'document', id: documentLeafId(path), path })),
    serviceTrees: {},
  }
  const { groups, items } = relocateWorkbenchItems(layout, results(batch))
  const leafIds = leafPaths.split(' ').map(documentLeafId)
  // An id is made from the path, so a moved document needs its new id in the trees and in the
  // items alike.
  expect(groups.flatMap(({ root }) => workbenchLeafIds(root))).toEqual(leafIds)
  expect(items.map(({ id }) => id)).toEqual(leafIds)
})

test('the explorer follows its folder, and leaves one that is removed', () => {
  const location = {
    path: '/w/a/b',
    expanded: new Set(['/w/a/b/c']),
    selection: onlyTreePath('/w/a/b/x'),
    scroll: 9,
  }
  // The folder on show lies inside the moved one, so its own path, the expanded folders and the
  // selection all change together, while the scroll stays.
  expect(locationAfterOperations(location, results('move /w/a /z'))).toEqual({
    path: '/z/b',
    expanded: new Set(['/z/b/c']),
    selection: onlyTreePath('/z/b/x'),
    scroll: 9,
  })
  // With "/w/a" gone the explorer goes up to the nearest folder that is left, and must not keep a
  // selection from the old one.
  expect(locationAfterOperations(location, results('delete /w/a'))).toMatchObject({
    path: '/w',
    selection: { paths: [], focus: null },
  })
})

// A neighbour in the same folder is preferred, the next before the previous: "/c" after "/b", but
// "/a/1" rather than "/b" after "/a/2". A folder that has been emptied takes the focus itself.
test.each([
  ['b', 'delete /b', '/c'],
  ['a', 'delete /a', '/b'],
  ['a/2', 'delete /a/2', '/a/1'],
  ['a/1', 'delete /a/2, delete /a/1', '/a'],
  ['a/1', 'delete /a, delete /b', '/c'],
  ['b', 'delete /c, delete /b', '/a'],
  ['b', 'delete /a, delete /b, delete /c', undefined],
])('after /%s has gone by %s, the keyboard is at %s', (focus, batch, expected) => {
  const listing = (...names: string[]) => ({
    entries: names.map(path => ({ path, isDirectory: path === '/a' }) as FileEntry),
  })
  const listings = new Map([
    ['/', listing('/a', '/b', '/c')],
    ['/a', listing('/a/1', '/a/2')],
  ])
  // The rows are those from before the batch, since only they still tell where the removed entry
  // stood.
  const rows = flattenFileTree('/', listings, new Set(['/a']))
  const isGone = (path: string) => pathAfterOperations(path, results(batch)) === null
  expect(entryBeside(rows, `/${focus}`, isGone)).toBe(expected)
})
