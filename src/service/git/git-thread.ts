import { cutChanges } from '../../domain/git/git-status'
import { answerCalls } from '../threads/answer-calls'
import { listChanges } from './list-changes'
import { listWorktrees } from './list-worktrees'
import { worktreeAround } from './worktree'

/** A reply travels on the road of the keys, which wait while a client takes it apart. */
const MOST_LISTED_OF_A_KIND = 3000

/** What goes through every changed file, of which there may be 100,000. */
const calls = {
  listChanges: async (folder: string) =>
    cutChanges(await listChanges(await worktreeAround(folder)), MOST_LISTED_OF_A_KIND),
  listCountedWorktrees: (folder: string) => listWorktrees(folder, true),
}

export type GitCalls = typeof calls

answerCalls(calls)
