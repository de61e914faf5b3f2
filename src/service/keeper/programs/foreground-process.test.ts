/*
 * Checks the macOS branches of the process queries against canned `ps` and `lsof` output, so no
 * real process is asked.
 */
import { promisify } from 'node:util'
import { expect, test, vi } from 'vitest'
import { findAncestors, findFolderOfProcess, readVariables, readWords } from './foreground-process'

const NODE = '/Users/ada/Library/Application Support/Herd/node'

/** As on a Mac, in an agent's sandbox for process 42: `ps` may not start there, and lsof fails with what it has found. */
vi.mock('node:child_process', () => ({
  execFile: Object.assign(() => {}, {
    // `ask` promisifies `execFile`, and `promisify` returns the function under this symbol instead
    // of wrapping the callback form.
    [promisify.custom](program: string, words: string[]) {
      if (program === '/bin/ps' && words.includes('42')) throw new Error('spawn EPERM')
      if (words.includes('-Eww')) return Promise.resolve({ stdout: 'tmux attach HOME=/Users/ada A=b=c\n' })
      if (program === '/bin/ps')
        return Promise.resolve({ stdout: `${NODE} /opt/homebrew/bin/codex resume\n` })
      return Promise.reject({ code: 1, stdout: 'p42\nfcwd\nn/Users/ada/Meine Bücher\n' })
    },
  }),
}))

test('a Mac is asked for what its programs may tell', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin')
  expect(await findFolderOfProcess(42)).toBe('/Users/ada/Meine Bücher')
  // The thrown error leaves an empty answer, which becomes parent 0 and ends the search.
  expect(await findAncestors(42)).toEqual([])
  // `tmux` and `attach` become keys as well, hence the partial match.
  expect(await readVariables(43)).toMatchObject({ HOME: '/Users/ada', A: 'b=c' })
  expect(await readWords(43)).toEqual([NODE, '/opt/homebrew/bin/codex', 'resume'])
})
