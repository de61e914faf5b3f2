import { isDeepStrictEqual } from 'node:util'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'

/** Claude Code tells its limits only to a status line. Ours passes them on and shows nothing. */
const STATUS_LINE = { type: 'command', command: '~/.local/bin/quilfen limits' }

/**
 * The text of Claude Code's settings with our status line. Undefined where there is one already, and for a text that
 * cannot be read. All the rest stays as the user has written it.
 */
export function withStatusLine(text: string): string | undefined {
  const settings = parseJson(text)
  if (!isPlainRecord(settings) || 'statusLine' in settings) return undefined
  const end = text.lastIndexOf('}')
  const comma = Object.keys(settings).length > 0 ? ',' : ''
  const entry = JSON.stringify({ statusLine: STATUS_LINE }, undefined, 2).slice(2, -2)
  return `${text.slice(0, end).trimEnd()}${comma}\n${entry}\n${text.slice(end)}`
}

/** Undefined unless the status line is ours. */
export function withoutStatusLine(text: string): string | undefined {
  const settings = parseJson(text)
  if (!isPlainRecord(settings) || !isDeepStrictEqual(settings.statusLine, STATUS_LINE)) return undefined
  const { statusLine: _, ...rest } = settings
  const cut = text.replace(/,\s*"statusLine"\s*:\s*\{[^{}]*\}|"statusLine"\s*:\s*\{[^{}]*\}\s*,?\s*/, '')
  return isDeepStrictEqual(parseJson(cut), rest) ? cut : `${JSON.stringify(rest, undefined, 2)}\n`
}
