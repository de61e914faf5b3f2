import { expect, test } from 'vitest'
import { resolveBrowserInput } from './browser-omnibox'

test.each([
  ['', 'about:blank'],
  [' About:Blank ', 'about:blank'],
  ['https://Site.org/a?b', 'https://Site.org/a?b'],
  ['localhost:5173/admin', 'http://localhost:5173/admin'],
  ['127.0.0.1', 'http://127.0.0.1'],
  ['[::1]:80#top', 'http://[::1]:80#top'],
  ['10.0.0.7:8080', 'http://10.0.0.7:8080'],
  ['build-host:3000?x', 'http://build-host:3000?x'],
  ['Site.org', 'https://Site.org'],
  ['bücher.example.:81/a', 'https://bücher.example.:81/a'],
])('"%s" is the address %s', (text, url) => {
  expect(resolveBrowserInput(text)).toEqual({ kind: 'url', url })
})

test.each([
  ['? site.org ', 'site.org', 'site.org'],
  ['why a & b', 'why a & b', 'why%20a%20%26%20b'],
  ['localhosts', 'localhosts', 'localhosts'],
  ['build-host', 'build-host', 'build-host'],
  ['version 1.a', 'version 1.a', 'version%201.a'],
  ['1.a', '1.a', '1.a'],
  ['http://site.org/a b', 'http://site.org/a b', 'http%3A%2F%2Fsite.org%2Fa%20b'],
  ['file:///etc/passwd', 'file:///etc/passwd', 'file%3A%2F%2F%2Fetc%2Fpasswd'],
])('"%s" searches for "%s"', (text, query, encoded) => {
  const url = `https://www.google.com/search?q=${encoded}`
  expect(resolveBrowserInput(text)).toEqual({ kind: 'search', query, url })
})
