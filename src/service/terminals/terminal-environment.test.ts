/*
 * Checks that empty and relative places vanish from LD_LIBRARY_PATH, where an empty one means the
 * current folder, while PATH keeps its dot.
 */
import { expect, test } from 'vitest'
import { usersEnvironment } from './terminal-environment'

test.each([
  [':/usr/local/cuda/lib64', '/usr/local/cuda/lib64'],
  ['/opt/one::lib:/opt/two:', '/opt/one:/opt/two'],
])('with LD_LIBRARY_PATH=%s, a shell loads nothing from the folder that it starts in', (given, taken) => {
  expect(usersEnvironment({ LD_LIBRARY_PATH: given, PATH: '/bin:.' })).toEqual({
    LD_LIBRARY_PATH: taken,
    PATH: '/bin:.',
  })
})
