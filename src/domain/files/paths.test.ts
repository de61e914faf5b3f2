import { expect, test } from 'vitest'
import { baseName, joinPath } from './paths'

test.each([
  ['/home/mia/app/', 'app'],
  ['app', 'app'],
  ['/', '/'],
])('the name of %s is %s', (path, name) => {
  expect(baseName(path)).toBe(name)
})

test.each([
  ['/home/mia/', '/app', '/home/mia/app'],
  ['/', 'app', '/app'],
  ['C:\\Users\\mia', 'app', 'C:\\Users\\mia\\app'],
])('%s and %s are %s', (folder, relativePath, path) => {
  expect(joinPath(folder, relativePath)).toBe(path)
})
