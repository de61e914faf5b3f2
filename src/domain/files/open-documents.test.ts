/*
 * Checks how opening a document changes the list of open ones, and in which order view scopes are
 * searched for one. Documents are built from short texts and written back as such, so each case
 * compares plain strings.
 */
import { expect, test } from 'vitest'
import { viewScopeKey } from '../workspaces/view-scope'
import { findOpenDocument, insertDocument, type OpenDocument } from './open-documents'

/** Documents written as their paths, with "?" for a preview and "*" for unsaved text. */
const cases: [open: string, opened: string, result: string][] = [
  ['a b?', 'c?', 'a c?'],
  ['a b?', 'c', 'a c'],
  ['a b?*', 'c?', 'a b?* c?'],
  ['a b', 'a?', 'a b'],
  ['a? b', 'a?', 'a? b'],
  ['a? b', 'a', 'a b'],
  ['a* b', 'a', 'a* b'],
]

for (const [open, opened, result] of cases) {
  test(`"${opened}" opened beside "${open}" gives "${result}"`, () => {
    const documents = open.split(' ').map(read)
    expect(insertDocument(documents, read(opened), opened.includes('?')).map(written).join(' ')).toBe(result)
  })
}

test('a document is found in any workspace of its machine, in the current one first', () => {
  // All three scopes share one list, so only the returned workspace tells which of them was found.
  // The other machine comes first in the map to show that it is passed over.
  const scope = [read('a')]
  const scopes = new Map([
    [viewScopeKey('other', 'w'), scope],
    [viewScopeKey('local', null), scope],
    [viewScopeKey('local', 'w'), scope],
  ])
  expect(findOpenDocument(scopes, 'local', 'w', 'a')?.workspaceId).toBe('w')
  expect(findOpenDocument(scopes, 'local', 'unknown', 'a')?.workspaceId).toBeNull()
  expect(findOpenDocument(scopes, 'local', 'w', 'b')).toBeNull()
})

/**
 * Fills in just the path of the file, which is all that inserting and finding read of it here.
 * Marks are stripped from the path, so "b?*" is b, previewed and unsaved.
 */
function read(text: string): OpenDocument {
  const logicalPath = text.replace(/\W/g, '')
  const file = { logicalPath } as OpenDocument['file']
  return { file, text: '', dirty: text.includes('*'), preview: text.includes('?'), memoryKey: {} }
}

function written({ file, preview, dirty }: OpenDocument): string {
  return file.logicalPath + (preview ? '?' : '') + (dirty ? '*' : '')
}
