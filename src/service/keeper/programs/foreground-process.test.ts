import { promisify } from 'node:util'
import { expect, test, vi } from 'vitest'
import { findAncestors, findFolderOfProcess } from './foreground-process'

/** As in an agent's sandbox on a Mac: `ps` may not start, and lsof fails with what it has found. */
vi.mock('node:child_process', () => ({
  execFile: Object.assign(() => {}, {
    [promisify.custom](program: string) {
      if (program === 'ps') throw new Error('spawn EPERM')
      return Promise.reject({ code: 1, stdout: 'p42\nfcwd\nn/Users/ada/Meine Bücher\n' })
    },
  }),
}))

test('a Mac is asked for what its programs may tell', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin')
  expect(await findFolderOfProcess(42)).toBe('/Users/ada/Meine Bücher')
  expect(await findAncestors(42)).toEqual([])
})
