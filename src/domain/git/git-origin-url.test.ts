import { expect, test } from 'vitest'
import { gitOriginWebURL } from './git-origin-url'

test.each([
  [' https://me:secret@host.test:8443/a/b.git?token=1#x ', 'https://host.test:8443/a/b'],
  ['http://host.test/a/b.GIT/', 'http://host.test/a/b'],
  ['ssh://git@host.test:22/a/b.git', 'https://host.test/a/b'],
  ['git@host.test:a/b.git', 'https://host.test/a/b'],
  ['host.test:/a/b', 'https://host.test/a/b'],
  ['git@[::1]:a', 'https://[::1]/a'],
  ['https://host.test/', null],
  ['file:///srv/a.git', null],
  ['/srv/a:b', null],
  ['C:\\a', null],
  ['', null],
])('the origin "%s" has the page %s', (origin, page) => {
  expect(gitOriginWebURL(origin)).toBe(page)
})
