/*
 * Checks the three decisions made while a folder path is being typed: which listed entries still
 * match, which folder to list instead, and whether the text names a new folder.
 */
import { expect, test } from 'vitest'
import { entryMatchesInput, folderToListForInput, newFolderProposal } from './folder-completion'

test.each([
  ['/mine', '/mine/src', '/mine/src', true],
  ['/mine', '/mine/srcs', '/mine/src', true],
  ['/mine', '/mine/Src', '/mine/src', false],
  ['/mine', '/mine/src', '/mine', true],
  ['/mine', '/mine/src', '/mine/', true],
  ['/mine', '/mine/src', '/mine/t', false],
  ['C:\\Work', 'C:\\Work\\src', 'c:\\work\\s', true],
  ['/mine', '/mine/u\u0308ben', '/mine/üb', true],
])('in %s the entry %s and the path "%s" match: %s', (folder, entry, path, matches) => {
  expect(entryMatchesInput(folder, entry, path)).toBe(matches)
})

// Text that ends inside a name leads to its parent: from /mine/project, "/mine/pro" gives /mine.
// "/mine" counts as a whole folder, because the listed path continues it with a separator. Null
// means that the listed folder is the one reached, so nothing else has to be listed.
test.each([
  ['/mine/project', '/mine/pro', '/mine'],
  ['/mine/project', '/mine', '/mine'],
  ['/mine/project', '/mine/', '/mine'],
  ['/mine/project', '/mi', '/'],
  ['/mine/project', '/', '/'],
  ['/mine/project', '/mine/project/', null],
  ['/mine/project', '/mine/project/s', null],
  ['/mine/project', '/mine/project/src/', '/mine/project/src'],
  ['/mine/project', '/mine/project/src/a', '/mine/project/src'],
  ['/mine/project', '/home', '/'],
  ['C:\\Work\\a', 'c:\\wo', 'c:\\'],
])('from %s the path "%s" leads to %s', (folder, path, listed) => {
  expect(folderToListForInput(folder, path)).toBe(listed)
})

test.each([
  ['/mine/new', { name: 'new', path: '/mine/new' }],
  ['/mine/new/', { name: 'new', path: '/mine/new' }],
  ['/mine/taken', null],
  ['/mine/a/b', null],
  ['/mine/..', null],
  ['/mine/', null],
  ['/mine', null],
  ['/other/new', null],
])('typing "%s" in /mine proposes %o', (path, proposal) => {
  expect(newFolderProposal('/mine', path, ['/mine/taken'])).toEqual(proposal)
})
