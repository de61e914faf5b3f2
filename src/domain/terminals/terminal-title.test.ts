/*
 * Checks, for one host and folder, which titles merely repeat that place and so give way to the
 * name of the foreground program.
 */
import { expect, test } from 'vitest'
import { terminalTitle } from './terminal-title'

test.each([
  ['mia@box: ~/my app', '', ''],
  ['mia@box.lan:/link', 'make', 'make'],
  ['', 'sleep', 'sleep'],
  ['mia@server: ~', 'ssh', 'mia@server: ~'],
  ['mia@box: ~/notes - edited', 'vim', 'mia@box: ~/notes - edited'],
])('"%s" with "%s" in the foreground is "%s"', (title, program, name) => {
  expect(terminalTitle(title, { host: 'box', folder: '/home/mia/my app', program })).toBe(name)
})
