import { lstat, readlink, realpath } from 'node:fs/promises'
import { dirname, isAbsolute, join, relative } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { containsFilePath } from '../../domain/files/paths'
import type { GitFileDiff } from '../../domain/git/git-records'
import { atPath } from '../files/clean-path'
import { readBytes, withRegularFile } from '../files/regular-file'
import { undefinedWhenMissing } from '../files/when-missing'
import { Failure, invalidArgument, whyMissing } from '../requests/failure'
import { nestedWorktree, type Worktree } from './worktree'

/** Of both sides together, which have to fit into one frame. */
const LARGEST_BYTES = 14 * 1024 * 1024
/** Also the content of whatever is no file, such as a folder. */
const EMPTY = Buffer.alloc(0)

/** By the modes that Git knows. */
const KINDS: Record<string, GitFileDiff['newKind']> = {
  100644: 'file',
  100755: 'executable',
  120000: 'link',
}

type Side = Buffer | 'too large' | undefined

/**
 * A file in the head commit and as it is now, or as it is staged when the folder is back at the head commit. A side without
 * the file is empty.
 */
export async function openDiff(outermost: Worktree, path: string): Promise<GitFileDiff> {
  const file = join(outermost.root, path)
  if (isAbsolute(path) || path.includes('\0') || !(await liesIn(outermost.root, dirname(file)))) {
    throw invalidArgument(`The path leaves the worktree: ${path}`)
  }
  const worktree = await innermostWorktree(outermost, dirname(file))
  const [oldContent, present, newKind] = await Promise.all([
    readCommitted(worktree, file),
    atPath(file, readPresent),
    readNewKind(worktree, file),
  ])
  const isBack = oldContent !== 'too large' && isDeepStrictEqual(oldContent, present)
  const newContent = isBack ? await readStaged(worktree, file, present) : present
  if (!oldContent && !newContent)
    throw invalidArgument(
      `${whyMissing(path, 'Neither the last commit nor the folder has this file')}: ${path}`,
    )
  const onBothSides = [oldContent, newContent].every(side => side && side !== EMPTY)
  const withoutContents = { path, oldContent: EMPTY, newContent: EMPTY, binary: true, onBothSides, newKind }
  if (oldContent === 'too large' || newContent === 'too large') return { ...withoutContents, tooLarge: true }
  const sides = { oldContent: oldContent ?? EMPTY, newContent: newContent ?? EMPTY }
  const isBinary = Object.values(sides).some(side => side.includes(0))
  const tooLarge = !isBinary && sides.oldContent.length + sides.newContent.length > LARGEST_BYTES
  return isBinary || tooLarge
    ? { ...withoutContents, tooLarge }
    : { path, ...sides, binary: false, tooLarge, onBothSides, newKind }
}

/** Also by way of links. The folder may have been deleted. */
async function liesIn(root: string, folder: string): Promise<boolean> {
  if (!containsFilePath(root, folder)) return false
  const resolved = await realpath(folder).catch(undefinedWhenMissing)
  return resolved ? containsFilePath(root, resolved) : liesIn(root, dirname(folder))
}

async function innermostWorktree(outermost: Worktree, folder: string): Promise<Worktree> {
  if (folder === outermost.root) return outermost
  return (await nestedWorktree(folder)) ?? innermostWorktree(outermost, dirname(folder))
}

async function readCommitted(worktree: Worktree, file: string): Promise<Side> {
  return readBlob(worktree, file).catch((failure: Failure) => {
    if (failure.code !== 'GIT_FAILED') throw failure
    throw new Failure(
      failure.code,
      `This clone lacks the committed content of ${relative(worktree.root, file)}`,
    )
  })
}

async function readBlob({ root, base, read }: Worktree, file: string): Promise<Side> {
  // "100644 blob id    12<tab>name"
  const record = await read('ls-tree', '-z', '--long', base, '--', relative(root, file))
  if (record.length === 0) return undefined
  const [, type, id = '', size] = record.toString().split(/\s+/)
  if (type !== 'blob') return EMPTY
  return Number(size) > LARGEST_BYTES ? 'too large' : read('cat-file', 'blob', id)
}

async function readNewKind({ root, base, read }: Worktree, file: string): Promise<GitFileDiff['newKind']> {
  // ":100644 100755 committed-id present-id M". Unlike its other diffs, this one reads no file.
  const change = await read('diff-index', '--ignore-submodules=dirty', base, '--', relative(root, file))
  const [, before = '', now = ''] = /^:(\d+) (\d+)/.exec(change.toString()) ?? []
  return (before !== now && before in KINDS && KINDS[now]) || ''
}

/** What is no file, or in a conflict, has no staged content. */
async function readStaged({ root, read }: Worktree, file: string, present: Side): Promise<Side> {
  const path = relative(root, file)
  // "100644 id 0<tab>name"
  const record = (await read('ls-files', '-z', '--stage', '--', path)).toString()
  if (record === '') return undefined
  const isFile = !record.startsWith('160000') && record.endsWith(` 0\t${path}\0`)
  return isFile ? read('cat-file', 'blob', record.split(' ')[1]!) : present
}

/** To Git, the content of a link is where it points. */
async function readPresent(file: string): Promise<Side> {
  const entry = await lstat(file).catch(undefinedWhenMissing)
  if (!entry) return undefined
  if (entry.isDirectory()) return EMPTY
  if (entry.isSymbolicLink()) return readlink(file, 'buffer')
  return withRegularFile<Side>(file, async ({ handle, found }) =>
    found.size > LARGEST_BYTES ? 'too large' : readBytes(handle, 0, Number(found.size)),
  )
}
