/*
 * Discovers services by running dns-sd and reading what it prints. One browse collects the
 * instances, then one lookup for each of them runs at the same time. Both go through
 * `outputWithin`, which stops the program after the given time, so a whole pass can take about
 * twice `timeoutMs`.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  BONJOUR_DOMAIN,
  BONJOUR_TYPE,
  type BonjourHint,
  type BonjourService,
} from '../../domain/discovery/bonjour-service'
import { parseBrowseLine, parseLookup } from '../../domain/discovery/read-answers'

const MOST_CHARACTERS = 65_536

/** Asks the browser program of macOS: first who is there, then all of them side by side for their records. */
export async function discoverByDnsSd(
  timeoutMs: number,
  program = '/usr/bin/dns-sd',
): Promise<BonjourService[]> {
  const listen = (...words: string[]) => outputWithin(timeoutMs, program, words)
  const hints = new Map<string, BonjourHint>()
  for (const line of (await listen('-B', BONJOUR_TYPE, BONJOUR_DOMAIN)).split('\n')) {
    const hint = parseBrowseLine(line)
    // Repeated lines for `4:Build box` count once, while the same name on interface 7 stays a
    // separate hint.
    if (hint) hints.set(`${hint.interface}:${hint.name}`, hint)
  }
  // One failed lookup must not cost the others their results. A failed browse does reject the
  // whole pass.
  const lookups = await Promise.allSettled(
    [...hints.values()].map(async hint =>
      parseLookup(hint, await listen('-L', hint.name, BONJOUR_TYPE, hint.domain)),
    ),
  )
  return lookups.flatMap(lookup => (lookup.status === 'fulfilled' && lookup.value) || [])
}

/** The program never ends by itself. */
async function outputWithin(timeoutMs: number, program: string, words: string[]): Promise<string> {
  const child = spawn(program, words, { stdio: ['ignore', 'pipe', 'ignore'] })
  const timer = setTimeout(() => child.kill(), timeoutMs)
  let output = ''
  child.stdout.setEncoding('utf8').on('data', (piece: string) => {
    // Later pieces are still read but dropped, so the program does not block on a full pipe. The
    // last piece kept may run past the limit.
    if (output.length < MOST_CHARACTERS) output += piece
  })
  // `close` comes after the output has ended, also for a killed program. If the program cannot
  // start, `once` rejects with that error.
  await once(child, 'close').finally(() => clearTimeout(timer))
  return output
}
