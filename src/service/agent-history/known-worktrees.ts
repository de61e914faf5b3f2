import { readdir } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { LONGEST_PATH } from '../files/clean-path'
import { startOfFile } from '../files/regular-file'
import { requireFolder } from '../files/require-folder'
import { runGit } from '../git/run-git'
import { MOST_WORKTREES, readWorktreeRecords } from '../git/worktree-records'

interface KnownWorktree {
  path: string
  branch: string
}

const known = new Map<string, { gitFolder: string; notes: string; worktrees: KnownWorktree[] }>()

/**
 * The worktrees around a workspace's root; none without a repository, or without Git. Pages ask every few seconds,
 * and starting Git takes as long as looking at thousands of transcripts, so it runs only when its notes have changed.
 */
export async function knownWorktrees(root: string): Promise<KnownWorktree[]> {
  try {
    // Git would wait for ever for a drive that does not answer, and be started again by the next question.
    await requireFolder(root)
    const last = known.get(root)
    if (last && last.notes === (await notesIn(last.gitFolder))) return last.worktrees
    known.delete(root)
    const gitFolder = resolve(root, (await runGit(root, 'rev-parse', '--git-common-dir')).slice(0, -1))
    const notes = await notesIn(gitFolder)
    const worktrees = (await readWorktreeRecords(root)).slice(0, MOST_WORKTREES)
    known.set(root, { gitFolder, notes, worktrees })
    return worktrees
  } catch {
    return []
  }
}

/** What Git has written down about the place and the branch of each worktree. */
async function notesIn(gitFolder: string): Promise<string> {
  const names = await readdir(join(gitFolder, 'worktrees')).catch(() => [])
  const read = names.slice(0, MOST_WORKTREES)
  const files = ['HEAD', ...read.flatMap(name => [`worktrees/${name}/HEAD`, `worktrees/${name}/gitdir`])]
  const texts = await Promise.all(files.map(file => startOfFile(join(gitFolder, file), LONGEST_PATH)))
  return texts.join('\0')
}
