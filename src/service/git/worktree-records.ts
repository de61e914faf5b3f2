import type { Failure } from '../requests/failure'
import { runGit } from './run-git'

/** A window would stand still over more, and nobody has that many. */
export const MOST_WORKTREES = 500

const LIST = ['worktree', 'list', '--porcelain']

/** The worktrees of the folder's repository as Git knows them, the main one first. */
export async function readWorktreeRecords(folder: string) {
  const output = await runGit(folder, ...LIST, '-z').catch(async (failure: Failure) => {
    // Before version 2.36, as on Ubuntu 22.04.
    if (!failure.message.includes('unknown switch')) throw failure
    return (await runGit(folder, ...LIST)).replaceAll('\n', '\0')
  })
  return output.split('\0\0').filter(Boolean).map(readRecord)
}

/** Its lines are such as "branch refs/heads/main". A few are a single word. */
function readRecord(record: string) {
  const fields = new Map(
    record.split('\0').map(line => {
      const [name = ''] = line.split(' ', 1)
      return [name, line.slice(name.length + 1)]
    }),
  )
  return {
    path: fields.get('worktree') ?? '',
    branch: fields.get('branch')?.replace('refs/heads/', '') ?? '',
    // All zeros stand for a branch without a commit. Whoever made the repository can have written anything else.
    head: /^(?!0+$)[0-9a-f]+$/.exec(fields.get('HEAD') ?? '')?.[0] ?? '',
    prunableReason: fields.get('prunable') ?? '',
    isBare: fields.has('bare'),
  }
}
