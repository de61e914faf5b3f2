import { lstat, readlink } from 'node:fs/promises'
import { dirname, relative, resolve } from 'node:path'
import { withinTime } from '../requests/failure'

const SILENT_MS = 10_000
const TRUSTED_MS = 250
/** As many as the system follows. */
const MOST_LINKS = 40

/** At places that have not answered yet, or did so a moment ago. Those at silent ones have failed. */
const looks = new Map<string, Promise<string | undefined>>()

/**
 * For all that is asked of a disk on somebody's behalf. Each call holds one of the few threads that all file work of
 * the process shares, and a network drive that has gone may never answer. So everybody first looks at the folders on
 * the way, at each of them once at a time: all that lies on such a drive then waits for one look, and fails with it.
 */
export async function askDisk<Result>(path: string, call: () => Result | Promise<Result>): Promise<Result> {
  await followTo(path, MOST_LINKS)
  return call()
}

/** Links are followed one by one, or each of those that lead to a silent drive would hold a thread of its own. */
async function followTo(path: string, linksLeft: number): Promise<void> {
  for (const place of wayTo(path)) {
    const target = await (looks.get(place) ?? lookAt(place))
    if (target !== undefined && linksLeft > 0) {
      return followTo(resolve(dirname(place), target, relative(place, path)), linksLeft - 1)
    }
  }
}

function wayTo(path: string): string[] {
  return path === dirname(path) ? [path] : [...wayTo(dirname(path)), path]
}

/** Where a link leads. Any other answer will do, also that nothing is there. */
function lookAt(path: string): Promise<string | undefined> {
  const answer = lstat(path)
    .then(found => (found.isSymbolicLink() ? readlink(path) : undefined))
    .catch(() => undefined)
    .finally(() => setTimeout(() => looks.delete(path), TRUSTED_MS).unref())
  const look = withinTime(answer, SILENT_MS)
  looks.set(path, look)
  return look
}
