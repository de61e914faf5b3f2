import { lstatSync, readlinkSync, renameSync, rmSync, symlinkSync } from 'node:fs'

/** Something that has taken the place of something else, which is still there to go back to. */
export interface Replacement {
  keep(): void
  undo(): void
}

/** Fills a folder beside the present one and then puts it there. Programs that run from that keep their files. */
export function replaceFolder(path: string, fill: (unfinished: string) => void): Replacement {
  const unfinished = `${path}.unfinished`
  const former = `${path}.former`
  remove(unfinished)
  remove(former)
  try {
    fill(unfinished)
  } catch (error) {
    remove(unfinished)
    throw error
  }
  const isFirst = !exists(path)
  if (!isFirst) renameSync(path, former)
  renameSync(unfinished, path)
  return {
    keep: () => remove(former),
    undo() {
      remove(path)
      if (!isFirst) renameSync(former, path)
    },
  }
}

export function replaceLink(path: string, target: string): Replacement {
  // A home folder that was copied with its links followed has folders and files in their place.
  if (exists(path) && !lstatSync(path).isSymbolicLink()) {
    return replaceFolder(path, unfinished => symlinkSync(target, unfinished))
  }
  const former = exists(path) ? readlinkSync(path) : undefined
  const link = (to: string) => {
    const unfinished = `${path}.unfinished`
    remove(unfinished)
    symlinkSync(to, unfinished)
    renameSync(unfinished, path)
  }
  link(target)
  return {
    keep() {},
    undo: () => (former === undefined ? remove(path) : link(former)),
  }
}

function exists(path: string): boolean {
  return lstatSync(path, { throwIfNoEntry: false }) !== undefined
}

function remove(path: string): void {
  rmSync(path, { recursive: true, force: true })
}
