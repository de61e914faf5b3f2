import { realpath } from 'node:fs/promises'
import { join, relative, resolve } from 'node:path'
import { baseName, containsFilePath } from '../../domain/files/paths'
import type { GitWorktreeListing } from '../../domain/git/git-records'
import { askDisk } from '../../infrastructure/ask-disk'
import { LONGEST_PATH } from '../files/clean-path'
import { startOfFile } from '../files/regular-file'
import { countChanges, NO_CHANGES } from './count-changes'
import { runGit } from './run-git'
import { requireOwnRoot } from './worktree'
import { MOST_WORKTREES, readWorktreeRecords } from './worktree-records'

/** The repository that the folder belongs to, with its worktrees. Their changes are counted only when asked for. */
export async function listWorktrees(folder: string, wantsSummary: boolean): Promise<GitWorktreeListing> {
  const [records, originUrl, { realFolder, currentPath, isInMain, gitFolder }] = await Promise.all([
    readWorktreeRecords(folder),
    runGit(folder, 'config', '--default', '', '--get', 'remote.origin.url'),
    placeInRepository(folder),
  ])
  // Git names the main worktree after the place of its Git folder, which for a submodule is somewhere else.
  const repositoryPath = isInMain ? currentPath : records[0]!.path

  const worktrees = records.map((record, index) =>
    index === 0
      ? { ...record, path: repositoryPath, isMain: true, isCurrent: isInMain }
      : { ...record, isMain: false, isCurrent: record.path === currentPath },
  )
  // A bare repository has no files of its own.
  const listed = worktrees.filter(
    ({ isBare, isCurrent }, index) => !isBare && (index < MOST_WORKTREES || isCurrent),
  )
  const ofOthers = await Promise.all(
    listed.map(({ path, isMain, isCurrent }) => !isMain && !isCurrent && belongsToOther(path, gitFolder)),
  )
  const entries = listed.filter((_, index) => !ofOthers[index]).map(({ isBare: _, ...entry }) => entry)
  // One that is damaged, or another user's, must not make the whole repository seem to be none.
  const counts = wantsSummary
    ? await Promise.all(entries.map(countChanges)).catch(() => undefined)
    : undefined
  const asReached = (path: string) => asReachedFrom(folder, realFolder, path)
  const shownRepository = await asReached(repositoryPath)
  return {
    repositoryName: baseName(shownRepository).replace(/\.git$/, ''),
    repositoryPath: shownRepository,
    originUrl: originUrl.trim(),
    hasChangeSummary: counts !== undefined,
    entries: await Promise.all(
      entries.map(async (entry, index) => ({
        ...entry,
        ...(counts?.[index] ?? NO_CHANGES),
        path: await asReached(entry.path),
        realPath: entry.path,
      })),
    ),
  }
}

/** Git resolves all links. Who has come to the folder by one, as its terminals have, finds what lies around it by that, too. */
async function asReachedFrom(folder: string, realFolder: string, path: string): Promise<string> {
  const way = resolve(folder, relative(realFolder, path))
  if (way === path) return path
  const target = await askDisk(way, () => realpath(way)).catch(() => undefined)
  return target === path ? way : path
}

/** The worktree around the folder, and whether it is the main one. */
async function placeInRepository(folder: string) {
  const [realFolder, answers] = await Promise.all([
    realpath(folder),
    runGit(folder, 'rev-parse', '--show-cdup', '--git-dir', '--git-common-dir'),
  ])
  // Some of them lead from the folder.
  const [currentPath = '', ownGitFolder, gitFolder = ''] = answers
    .split('\n')
    .map(path => resolve(realFolder, path))
  await requireOwnRoot(folder, currentPath)
  return {
    realFolder,
    currentPath,
    isInMain: ownGitFolder === gitFolder,
    gitFolder: await realpath(gitFolder),
  }
}

/**
 * A repository can claim any folder as its worktree, and its user would change that one without knowing. Git itself only looks
 * whether there is a ".git".
 */
async function belongsToOther(path: string, gitFolder: string): Promise<boolean> {
  const way = join(path, '.git')
  try {
    const link = await askDisk(way, () => startOfFile(way, LONGEST_PATH))
    const target = /^gitdir: (.+)/.exec(link)?.[1] ?? way
    return !containsFilePath(gitFolder, await realpath(resolve(path, target)))
  } catch {
    // Whoever looks there hears why it cannot be reached.
    return false
  }
}
