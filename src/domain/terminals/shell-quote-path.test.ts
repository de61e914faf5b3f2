/*
 * Checks quoted paths by what a real shell makes of them, and plain ones by their spelling.
 */
import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'
import { shellQuotePath } from './shell-quote-path'

test.each(['/plain/file-1.txt', '/with space', "/it's; $(here) `too`", '/한글\n*', '-'])(
  'a shell reads %j as one word',
  path => {
    const typed = shellQuotePath(path)
    // `printf` repeats its format for further arguments, so a split path would print several
    // bracket pairs.
    expect(execFileSync('/bin/sh', ['-c', `printf '[%s]' ${typed}`], { encoding: 'utf8' })).toBe(`[${path}]`)
    expect(typed.endsWith(' ')).toBe(true)
  },
)

test('harmless paths stay readable', () => {
  expect(shellQuotePath('/home/me/a_b+c@1%=:,.txt')).toBe('/home/me/a_b+c@1%=:,.txt ')
})
