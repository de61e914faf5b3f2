import { text } from 'node:stream/consumers'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { askService } from './ask-service'

/**
 * Claude Code tells its limits to nobody but a status line, and shows there whatever this prints. So it prints nothing
 * and never fails.
 */
export async function passOnLimits(): Promise<void> {
  // Somebody who tries it by hand gives nothing.
  if (process.stdin.isTTY) return
  const told = parseJson(await text(process.stdin).catch(() => ''))
  const limits = isPlainRecord(told) ? told.rate_limits : undefined
  if (isPlainRecord(limits)) await askService({ verb: 'limits', given: limits }).catch(() => {})
}
