import { isPlainRecord } from '../../../../domain/plain-record'

/** What an agent has answered in words. */
export function nodeOutputText(output: unknown): string | null {
  const text = isPlainRecord(output) ? output.text : undefined
  return typeof text === 'string' && text.trim() ? text : null
}
