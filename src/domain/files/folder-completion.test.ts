import { expect, test } from 'vitest'
import { entryMatchesInput, folderToListForInput, newFolderProposal } from './folder-completion'

test.each([
  ['/work', '/work/src', 'src', true],
  ['/work', '/work/srcs', 'src', true],
  ['/work', '/work/Src', 'src', false],
  ['/work', '/work/src', ' ', true],
  ['/work', '/work/src', '/work/', true],
  ['/work', '/work/src', '/work/s', true],
  ['/work', '/work/src', '/work/t', false],
  ['C:\\Work', 'C:\\Work\\src', 'c:\\work\\s', true],
])('in %s the entry %s and the text "%s" match: %s', (folder, entry, text, matches) => {
  expect(entryMatchesInput(folder, entry, text)).toBe(matches)
})

test.each([
  ['/work/project', '/work/pro', '/work'],
  ['/work/project', '/work', '/work'],
  ['/work/project', '/work/', '/work'],
  ['/work/project', '/wo', '/'],
  ['/work/project', '/', '/'],
  ['/work/project', '/work/project/', null],
  ['/work/project', '/home', null],
  ['/work/project', '', null],
  ['C:\\Work\\a', 'c:\\wo', 'c:\\'],
])('erasing %s to "%s" lists %s', (folder, text, listed) => {
  expect(folderToListForInput(folder, text)).toBe(listed)
})

test.each([
  ['new', { name: 'new', path: '/work/new' }],
  ['/work/new/', { name: 'new', path: '/work/new' }],
  ['taken', null],
  ['a/b', null],
  ['..', null],
  ['', null],
  ['/work', null],
  ['/other/new', null],
])('typing "%s" in /work proposes %o', (text, proposal) => {
  expect(newFolderProposal('/work', text, ['/work/taken'])).toEqual(proposal)
})
