import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { BrowserHistoryStore } from './browser-history-store'

const path = () => join(mkdtempSync(join(tmpdir(), 'quillfen-history-')), 'browser-history.json')
const page = 'https://example.org/'

test('a reload within a second is the same visit, and only the newest thousand stay', () => {
  const file = path()
  const store = new BrowserHistoryStore(file)
  store.record('about:blank', 'Nothing', 0)
  store.record(page, 'Example', 1000)
  store.record(page, '', 1999)
  store.record(page, 'Later', 2999)
  expect(store.list()).toEqual([
    { url: page, title: 'Later', visitedAt: 2999 },
    { url: page, title: 'Example', visitedAt: 1999 },
  ])
  for (let visit = 0; visit < 1000; visit++) store.record(`${page}${visit}`, '', 10_000 + visit)
  const stored = new BrowserHistoryStore(file).list()
  expect([stored.length, stored[0]!.url, stored.at(-1)!.url]).toEqual([1000, `${page}999`, `${page}0`])
})

test('a damaged file reads as empty, and the next visit replaces it', () => {
  const file = path()
  writeFileSync(file, '[{"url":')
  const store = new BrowserHistoryStore(file)
  expect(store.list()).toEqual([])
  store.record(page, '', 1)
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual([{ url: page, title: '', visitedAt: 1 }])
})
