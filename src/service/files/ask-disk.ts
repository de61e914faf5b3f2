import { stat } from 'node:fs/promises'
import { dirname } from 'node:path'
import { withinTime } from '../requests/failure'

const SILENT_MS = 10_000
const TRUSTED_MS = 250

/** At places that have not answered yet, or did so a moment ago. Those at silent ones have failed. */
const looks = new Map<string, Promise<void>>()

/**
 * For all that is asked of a disk on somebody's behalf. Each call holds one of the few threads that all file work of
 * the process shares, and a network drive that has gone may never answer. So everybody first looks at the folders on
 * the way, at each of them once at a time: all that lies on such a drive then waits for one look, and fails with it.
 */
export async function askDisk<Result>(path: string, call: () => Result | Promise<Result>): Promise<Result> {
  for (const place of wayTo(path)) await (looks.get(place) ?? lookAt(place))
  return call()
}

function wayTo(path: string): string[] {
  return path === dirname(path) ? [path] : [...wayTo(dirname(path)), path]
}

function lookAt(path: string): Promise<void> {
  const forgetLater = () => void setTimeout(() => looks.delete(path), TRUSTED_MS).unref()
  // Any answer will do, also that nothing is there.
  const look = withinTime(stat(path).then(forgetLater, forgetLater), SILENT_MS)
  looks.set(path, look)
  return look
}
