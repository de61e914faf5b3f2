/*
 * Runs the suggestions against a small local server, which records what it is asked and gives one
 * fixed answer.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { fetchSearchSuggestions } from './search-suggestions'

/** A stand-in for the search engine. */
async function startEngine(answer: string) {
  const asked: string[] = []
  const server = createServer((request, response) => {
    asked.push(request.url!)
    response.end(answer)
  }).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  // Only the path and the query of the real address are kept, so the request stays on this
  // computer and can still be compared.
  const fetchThere = async (url: string) => {
    const { pathname, search } = new URL(url)
    const response = await fetch(`http://127.0.0.1:${port}${pathname}${search}`)
    return new Uint8Array(await response.arrayBuffer())
  }
  return { asked, suggest: (query: unknown) => fetchSearchSuggestions(query, fetchThere) }
}

test('the engine is asked in the language of the moment, and each suggestion comes once', async () => {
  // The blank entry, the number and the repeated "a bee" have to go, which leaves two of five.
  const { asked, suggest } = await startEngine('["a b",["a bee","a bee"," ",7,"a bell"],[]]')
  expect(await suggest('a b')).toEqual(['a bee', 'a bell'])
  // 201 characters are one more than the longest query allowed.
  for (const query of ['', '  ', 'x'.repeat(201), null]) expect(await suggest(query)).toEqual([])
  // One recorded request proves that none of the four refused queries reached the engine.
  expect(asked).toEqual(['/complete/search?client=firefox&ie=utf-8&oe=utf-8&hl=en&q=a%20b'])
})

test('an answer that makes no sense is none', async () => {
  const { suggest } = await startEngine('<html>')
  expect(await suggest('a')).toEqual([])
})
