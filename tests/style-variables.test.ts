/*
 * Compares the custom properties that the style sheets of the renderer read with those that any
 * style sheet or script of the source sets.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { expect, test } from 'vitest'

const source = resolve(import.meta.dirname, '../src')

test('every variable that the style sheets of the pages need is set somewhere', () => {
  const texts = readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter(path => /\.(css|tsx?)$/.test(path))
    .map(path => ({ path, text: readFileSync(join(source, path), 'utf8') }))
  // A colon or comma must follow, perhaps after a quote: '--gap': 4 counts as set, var(--gap) does
  // not.
  const set = new Set(texts.flatMap(({ text }) => text.match(/--[\w-]+(?=['"]?\s*[:,])/g) ?? []))
  const missing = texts
    .filter(({ path }) => path.startsWith('renderer/') && path.endsWith('.css'))
    .flatMap(({ path, text }) =>
      [...text.matchAll(/var\((--[\w-]+)\)/g)].map(([, name]) => ({ path, name: name! })),
    )
    .filter(({ name }) => !set.has(name))
  expect(missing).toEqual([])
})
