import type { Failure } from '../requests/failure'
import { recordsOf } from './run-git'
import type { Worktree } from './worktree'

/** Git would look into submodules by itself, and run the filters of their configurations. */
export const OWN_FILES_ONLY = ['-z', '--no-renames', '--ignore-submodules=dirty']
/** Git needs minutes and gigabytes to compare larger files, which no diff shows. */
const LARGEST_COUNTED = 'core.bigFileThreshold=14m'
/** It would store a copy of each changed file, whenever the changes are listed. */
const WITHOUT_LFS = ['clean', 'process', 'required'].flatMap(key => ['-c', `filter.lfs.${key}=`])
/** As many paths as fit into a command line. */
const COUNTED_AT_ONCE = 500

export interface LineCounts {
  additions: number
  deletions: number
}

type CountsByPath = Map<string, LineCounts>

/** Of every file that differs from the head commit, except for those whose committed content cannot be read. */
export async function countLines(worktree: Worktree): Promise<CountsByPath> {
  // One such file makes Git count nothing at all.
  return (await tryToCount(worktree, [])) ?? countSome(worktree, await pathsWithContent(worktree))
}

/** Of every file that the index has otherwise than the head commit, if all of them can be read. */
export function countStagedLines(worktree: Worktree): Promise<CountsByPath | undefined> {
  return tryToCount(worktree, [], '--cached')
}

/** In a partial clone, many files can lack their committed content. */
async function pathsWithContent({ read, base }: Worktree): Promise<string[]> {
  const [objects, changes] = await Promise.all([
    read('rev-list', '--objects', '--no-walk', '--missing=print', base),
    read('diff', '--raw', '--no-abbrev', ...OWN_FILES_ONLY, base, '--'),
  ])
  const lacking = new Set(objects.toString().match(/(?<=^\?)\w+/gm))
  // ":100644 100644 committed-id present-id M", and the path as a record of its own.
  const records = recordsOf(changes)
  return records.filter((_, index) => index % 2 === 1 && !lacking.has(records[index - 1]!.split(' ')[2]!))
}

/** What is there may still be damaged, and is found by halves. */
async function countSome(worktree: Worktree, paths: readonly string[]): Promise<CountsByPath> {
  if (paths.length === 0) return new Map()
  const counts = paths.length <= COUNTED_AT_ONCE ? await tryToCount(worktree, paths) : undefined
  if (counts || paths.length === 1) return counts ?? new Map()
  const half = Math.ceil(paths.length / 2)
  const first = await countSome(worktree, paths.slice(0, half))
  return new Map([...first, ...(await countSome(worktree, paths.slice(half)))])
}

/** Counts in all files when none are named. */
async function tryToCount(
  { read, base }: Worktree,
  paths: readonly string[],
  ...side: string[]
): Promise<CountsByPath | undefined> {
  const options = [...side, '--numstat', '--no-ext-diff', '--no-textconv', ...OWN_FILES_ONLY]
  const words = [...WITHOUT_LFS, '-c', LARGEST_COUNTED, 'diff', ...options, base, '--', ...paths]
  const numbers = await read(...words).catch(undefinedWhenGitFailed)
  if (!numbers) return undefined
  // "3<tab>1<tab>name", with "-" for the lines of binary files.
  const counts = recordsOf(numbers).map(record => {
    const [additions, deletions, ...name] = record.split('\t')
    return [
      name.join('\t'),
      { additions: Number(additions) || 0, deletions: Number(deletions) || 0 },
    ] as const
  })
  return new Map(counts)
}

function undefinedWhenGitFailed(failure: Failure): undefined {
  if (failure.code !== 'GIT_FAILED') throw failure
}
