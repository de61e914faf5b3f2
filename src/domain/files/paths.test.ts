/*
 * Checks how paths are taken apart and joined, above all at the edges: trailing slashes, the root,
 * which is its own name and parent, and folders written with backslashes.
 */
import { expect, test } from 'vitest'
import { baseName, joinPath, parentFolderPath } from './paths'

test.each([
  ['/home/mia/app/', 'app'],
  ['app', 'app'],
  ['/', '/'],
])('the name of %s is %s', (path, name) => {
  expect(baseName(path)).toBe(name)
})

test.each([
  ['/home/mia/', '/home'],
  ['/home', '/'],
  ['/', '/'],
])('%s lies in %s', (path, parent) => {
  expect(parentFolderPath(path)).toBe(parent)
})

test.each([
  ['/home/mia/', '/app', '/home/mia/app'],
  ['/', 'app', '/app'],
  ['C:\\Users\\mia', 'app', 'C:\\Users\\mia\\app'],
])('%s and %s are %s', (folder, relativePath, path) => {
  expect(joinPath(folder, relativePath)).toBe(path)
})
