import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { BrowserHistoryStore } from './browser-history-store'

const path = () => join(mkdtempSync(join(tmpdir(), 'quillfen-history-')), 'browser-history.json')
const page = 'https://example.org/'

test('a reload within a second is the same visit, and other than ordinary addresses are none', () => {
  const file = path()
  const store = new BrowserHistoryStore(file)
  for (const other of ['about:blank', `${page}#${'x'.repeat(20_000)}`]) store.record(other, 'Other', 0)
  store.record(page, 'Example', 1000)
  store.record(page, '', 1999)
  store.record(page, 'Later', 2999)
  expect(store.list()).toEqual([
    { url: page, title: 'Later', visitedAt: 2999 },
    { url: page, title: 'Example', visitedAt: 1999 },
  ])
})

test('only the newest thousand visits stay, and none with a login', () => {
  const file = path()
  const visits = Array.from({ length: 1500 }, (_, index) => ({
    url: `https://me:secret@example.org/${index}`,
    title: '',
    visitedAt: 1,
  }))
  writeFileSync(file, JSON.stringify([{ url: 'about:blank', title: '', visitedAt: 1 }, ...visits]))
  const store = new BrowserHistoryStore(file)
  expect(store.list().at(-1)!.url).toBe(`${page}999`)
  store.record(page, 'New', 2000)
  expect([store.list().length, store.list()[0]!.title, store.list().at(-1)!.url]).toEqual([
    1000,
    'New',
    `${page}998`,
  ])
  for (const number of [1, 2, 3]) store.record(`${page}unasked-${number}`, '', 3000, true)
  expect(store.list().at(-1)!.url).toBe(`${page}998`)
})

test('a damaged file reads as empty, and the next visit replaces it', () => {
  const file = path()
  writeFileSync(file, '[{"url":')
  const store = new BrowserHistoryStore(file)
  expect(store.list()).toEqual([])
  store.record(page, '', 1)
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual([{ url: page, title: '', visitedAt: 1 }])
})
