import { dirname, relative, resolve } from 'node:path'
import { lookAtPlace } from './look-at-place'

const SILENT_MS = 10_000
const TRUSTED_MS = 250
/** As many as the system follows. */
const MOST_LINKS = 40

/** A folder does not wait for the drive that one of its entries leads to. */
export const LONGEST_LOOK_MS = 1000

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

function lookAt(path: string): Promise<string | undefined> {
  const look = new Promise<string | undefined>((resolve, reject) => {
    const timer = setTimeout(() => reject(new SilentDrive(path)), SILENT_MS)
    lookAtPlace(path, target => {
      resolve(target)
      clearTimeout(timer)
      setTimeout(() => looks.delete(path), TRUSTED_MS).unref()
    })
  })
  looks.set(path, look)
  return look
}

/** With the code by which the system itself tells of a drive that it has given up. */
class SilentDrive extends Error {
  readonly code = 'ETIMEDOUT'

  constructor(path: string) {
    super(`The disk does not answer: ${path}`)
  }
}
