import { expect, test } from 'vitest'
import { entryMatchesInput, folderToListForInput, newFolderProposal } from './folder-completion'

test.each([
  ['/mine', '/mine/src', 'src', true],
  ['/mine', '/mine/srcs', 'src', true],
  ['/mine', '/mine/Src', 'src', false],
  ['/mine', '/mine/src', ' ', true],
  ['/mine', '/mine/src', '/mine/', true],
  ['/mine', '/mine/src', '/mine/s', true],
  ['/mine', '/mine/src', '/mine/t', false],
  ['C:\\Work', 'C:\\Work\\src', 'c:\\work\\s', true],
])('in %s the entry %s and the text "%s" match: %s', (folder, entry, text, matches) => {
  expect(entryMatchesInput(folder, entry, text)).toBe(matches)
})

test.each([
  ['/mine/project', '/mine/pro', '/mine'],
  ['/mine/project', '/mine', '/mine'],
  ['/mine/project', '/mine/', '/mine'],
  ['/mine/project', '/mi', '/'],
  ['/mine/project', '/', '/'],
  ['/mine/project', '/mine/project/', null],
  ['/mine/project', '/home', null],
  ['/mine/project', '', null],
  ['C:\\Work\\a', 'c:\\wo', 'c:\\'],
])('erasing %s to "%s" lists %s', (folder, text, listed) => {
  expect(folderToListForInput(folder, text)).toBe(listed)
})

test.each([
  ['new', { name: 'new', path: '/mine/new' }],
  ['/mine/new/', { name: 'new', path: '/mine/new' }],
  ['taken', null],
  ['a/b', null],
  ['..', null],
  ['', null],
  ['/mine', null],
  ['/other/new', null],
])('typing "%s" in /mine proposes %o', (text, proposal) => {
  expect(newFolderProposal('/mine', text, ['/mine/taken'])).toEqual(proposal)
})
