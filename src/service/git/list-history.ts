import { cutText } from '../../domain/cut-text'
import type { GitCommit } from '../../domain/git/git-records'
import { recordsOf, runGit } from './run-git'
import { readWorktreeRecords } from './worktree-records'

const FORMAT = ['%H', '%P', '%s', '%an', '%ae', '%at'].join('%n')

/** A window needs seconds to draw a message that is a line of megabytes. */
const LONGEST_TEXT = 1000

/** A window draws no more. A single commit can have thousands, over which all terminals would wait. */
const MOST_PARENTS = 100

/** The newest commits of all branches and of what the worktrees show, each before its parents. */
export async function listHistory(folder: string, maxCommits: number): Promise<GitCommit[]> {
  const heads = (await readWorktreeRecords(folder)).map(({ head }) => head).filter(Boolean)
  const options = [
    `--max-count=${maxCommits}`,
    `--format=${FORMAT}`,
    '--encoding=UTF-8',
    '--no-show-signature',
  ]
  const log = await runGit(folder, 'log', '-z', ...options, '--branches', ...heads, '--')
  return childrenFirst(recordsOf(log).map(readCommit))
}

function readCommit(record: string): GitCommit {
  const [id = '', parents = '', ...texts] = record.split('\n')
  const [subject = '', authorName = '', authorEmail = '', authoredAtUnixSeconds = ''] = texts.map(text =>
    cutText(text, LONGEST_TEXT),
  )
  const parentIds = parents.split(' ', MOST_PARENTS).filter(Boolean)
  return { id, parentIds, subject, authorName, authorEmail, authoredAtUnixSeconds }
}

/** Git goes by date, and clocks differ. To sort by descent it would first walk through the whole history. */
function childrenFirst(commits: readonly GitCommit[]): GitCommit[] {
  const placed = new Set<GitCommit>()
  const place = (commit: GitCommit) => {
    if (placed.has(commit)) return
    for (const child of commits) if (child.parentIds.includes(commit.id)) place(child)
    placed.add(commit)
  }
  commits.forEach(place)
  return [...placed]
}
