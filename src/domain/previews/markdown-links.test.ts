/*
 * Checks where links of a document in /a/b lead, and which id a heading gets.
 */
import { expect, test } from 'vitest'
import { headingSlug, markdownLinkTarget } from './markdown-links'

test.each([
  ['../README.md', 'file /a/README.md'],
  [' ./img/x%20y.png?raw=1#top ', 'file /a/b/img/x y.png top'],
  ['img%5Cx.png', 'file /a/b/img/x.png'],
  ['../../../../up.md', 'file /up.md'],
  ['/etc/hosts', 'file /etc/hosts'],
  ['50%.md', 'file /a/b/50%.md'],
  ['#Top%20part', 'fragment Top part'],
  ['HTTPS://x.test/a?b', 'external HTTPS://x.test/a?b'],
  ['file://localhost/a%20b', 'file /a b'],
  ['file://host/a', 'unsupported'],
  ['mailto:a@b.c', 'unsupported'],
  ['javascript:alert(1)', 'unsupported'],
  ['//x.test/a', 'unsupported'],
  ['?a', 'unsupported'],
  ['', 'unsupported'],
])('"%s" leads to %s', (link, expected) => {
  // The values join in the order in which the target's fields were written: kind, path, id. A link
  // without a fragment has an empty id, whose blank the trim removes.
  expect(Object.values(markdownLinkTarget(link, '/a/b/doc.md')).join(' ').trim()).toBe(expected)
})

test.each([
  ['Hello, World!', 'hello-world'],
  ['  Größe -- 日本語 & more ', 'größe-日本語-more'],
])('the heading "%s" has the id "%s"', (text, slug) => {
  expect(headingSlug(text)).toBe(slug)
})
