/*
 * Checks the address bar's three decisions: whether a text is an address or a search, in which
 * order visited pages are offered, and whether one of them may complete what is being typed.
 */
import { expect, test } from 'vitest'
import { historyCompletesInput, rankBrowserHistory, resolveBrowserInput } from './browser-omnibox'

const SEARCH = 'https://www.google.com/search?q='

// The order of the checks shows here: a space turns even a full http address into a search. Local
// names, IPv4 addresses and names with a port get http, other domains https. "example.c" fails
// because the last label needs two letters.
test.each([
  ['', 'about:blank'],
  [' About:Blank ', 'about:blank'],
  ['?example.org', `${SEARCH}example.org`],
  ['HTTPS://Example.org/a', 'HTTPS://Example.org/a'],
  ['http://example.org/a b', `${SEARCH}http%3A%2F%2Fexample.org%2Fa%20b`],
  ['localhost', 'http://localhost'],
  ['LocalHost:3000/a b'.replace(' ', ''), 'http://LocalHost:3000/ab'],
  ['site1.localhost:4801/a', 'http://site1.localhost:4801/a'],
  ['localhost.example.org', 'https://localhost.example.org'],
  ['[::1]:80', 'http://[::1]:80'],
  ['10.0.0.1?x', 'http://10.0.0.1?x'],
  ['server:8080', 'http://server:8080'],
  ['server', `${SEARCH}server`],
  ['Müller.de/Straße', 'https://Müller.de/Straße'],
  ['example.c', `${SEARCH}example.c`],
  ['-a.org', `${SEARCH}-a.org`],
  ['file:///etc/passwd', `${SEARCH}file%3A%2F%2F%2Fetc%2Fpasswd`],
  ['mailto:a@example.org', `${SEARCH}mailto%3Aa%40example.org`],
])('"%s" leads to %s', (text, url) => {
  expect(resolveBrowserInput(text).url).toBe(url)
})

// Only the last label is looked up, so "a.org.json/x" is judged by json. "readme.md" passes
// because md is in this list, and "printer.local" without being in it.
test('a name that ends like a file is no address', () => {
  const kindOf = (text: string) => resolveBrowserInput(text, name => ['org', 'md'].includes(name)).kind
  expect(['example.org', 'readme.md', 'printer.local', 'package.json', 'a.org.json/x'].map(kindOf)).toEqual([
    'url',
    'url',
    'url',
    'search',
    'search',
  ])
})

test('the page whose address is being typed comes first, then what is visited most and last', () => {
  const now = 100 * 86_400_000
  const visit = (url: string, title: string, daysAgo = 0) => ({
    url,
    title,
    visitedAt: now - daysAgo * 86_400_000,
  })
  const history = [
    visit('https://docs.example.org/', 'Docs', 1),
    visit('https://www.example.org/', '', 2),
    visit('https://www.example.org/', 'Example', 3),
    visit('https://old.example.org/', 'Old', 100),
    visit('https://other.org/', 'An example page'),
  ]
  // For "exam" the scores are about 135, 30, 10 and 0. The first gets 100 for its beginning, 20
  // for a matching part and 16 for two visits. The last loses 30, as age counts up to 90 days.
  expect(rankBrowserHistory(history, 'exam', now)).toMatchObject([
    { url: 'https://www.example.org/', title: 'Example', visits: 2 },
    { url: 'https://docs.example.org/' },
    { url: 'https://other.org/' },
    { url: 'https://old.example.org/' },
  ])
  // Words may stand in any order, in the address or the title, but all of them must occur.
  expect(rankBrowserHistory(history, 'page example', now)).toMatchObject([{ url: 'https://other.org/' }])
})

// "exa" is no address yet, so a common beginning is enough. "example.com" already is one, so the
// hosts must be equal, and "example.community" is refused. Ports are not compared, which lets
// "localhost:3" go on to 3000.
test.each([
  ['HTTP://exa', 'https://www.example.org/', true],
  ['ample', 'https://www.example.org/', false],
  ['example.org', 'https://www.example.org/guide', true],
  ['example.org/gui', 'https://example.org/guide', true],
  ['localhost:3', 'http://localhost:3000/', true],
  ['https://example.org', 'https://example.org.elsewhere.net/', false],
  ['example.com', 'https://example.community/', false],
  ['10.0.0.1', 'http://10.0.0.15/', false],
])('"%s" is completed by %s: %s', (typed, visited, isCompleted) => {
  expect(historyCompletesInput(visited, typed)).toBe(isCompleted)
})
