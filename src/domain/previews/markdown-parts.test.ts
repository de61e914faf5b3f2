/*
 * Checks how long documents are parted and what each part carries along. Definitions are gathered
 * over the whole document first, so an early part can receive one from the end. Footnotes add a
 * last part of their own.
 */
import { expect, test } from 'vitest'
import { markdownParts } from './markdown-parts'

/**
 * 5000 characters, so one filler alone takes a part past the limit of 4000.
 */
const filler = 'word '.repeat(1000)

test('a long document is parted between its blocks, and each part has its links', () => {
  const list = `1. ${filler}\n\n2. two\n\n   more of two\n`
  const code = `~~~md\n${filler}\n\n# no heading\n~~~\n`
  const document = [`See [Here].\n\n${filler}\n`, `# Next\n\n${list}`, code, 'End\n\n[here]: a.md\n']
  const { parts } = markdownParts(document.join('\n'))
  // The list stays with its heading because neither a digit nor an indented line begins a part.
  expect(parts).toHaveLength(4)
  expect(parts[0]).toContain('\n[here]: a.md')
  expect([parts[1], parts[2]]).toEqual([`# Next\n\n${list}\n`, `${code}\n`])
  expect(markdownParts('# Short\n\ntext').parts).toEqual(['# Short\n\ntext'])
})

test('a link knows its address also when its name or that of the address is broken over lines', () => {
  const document = `See [the\nguide][] and [more].\n\n${filler}\n\nEnd\n\n[The guide]: a.md\n[more]:\n  b.md\n`
  expect(markdownParts(document).parts[0]).toMatch(/\n\[The guide\]: a\.md\n\[more\]:\n {2}b\.md$/)
})

test('what a part refers to does not come along when it is far longer than the part', () => {
  const document = `[a]: ${filler.repeat(20)}\n[b]: b.md\n\n${`See [a] and [b].\n\n${filler}\n\n`.repeat(600)}`
  const { parts } = markdownParts(document)
  // The definition of [a] has 100,000 characters, but a part of about 5000 takes only some 50,000
  // along. Otherwise 600 parts would repeat it.
  expect(parts.join('').length).toBeLessThan(2 * document.length)
  expect(parts.at(-1)).toMatch(/\n\[b\]: b\.md$/)
})

test.each([
  ['<!--', '-->'],
  ['<pre>', '</pre>'],
])('what %s begins is not parted, and footnotes stand behind everything', (start, end) => {
  const comment = `${start}\n${filler}\n\nmore of it ${end}\n`
  const note = '[^b]: about b\n\n    and more\n'
  const document = [`B[^b] and A[^A]\n\n${filler}\n`, comment, `${note}\nEnd[^b] [^none]\n\n[^a]: about a\n`]
  const { parts, footnotes } = markdownParts(document.join('\n'))
  // The order is that of the first references, in lower case; [^none] has no definition and drops
  // out.
  expect(footnotes).toEqual(['b', 'a'])
  expect(parts).toHaveLength(4)
  expect(parts[0]).toContain('\n[^b]: …')
  expect(parts[1]).toBe(`${comment}\n`)
  expect(parts[3]).toContain(`[^b][^a]\n\n${note}\n\n[^a]: about a\n`)
})
