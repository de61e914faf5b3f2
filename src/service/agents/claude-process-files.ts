import { type FSWatcher, watch } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isAgentSessionId } from '../../domain/agents/launch-agents'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { askDisk } from '../../infrastructure/ask-disk'
import { readWords } from '../keeper/programs/foreground-process'
import { stringValue } from '../state/value-readers'

const FOLDER = '.claude/sessions'

/** What a process of Claude Code has written down about itself. Rejects while the disk does not answer. */
export async function readClaudeProcessFile(
  home: string,
  processId: number,
): Promise<{ sessionId?: string; processStatus?: string }> {
  const path = join(home, FOLDER, `${processId}.json`)
  const file = parseJson(await askDisk(path, () => readFile(path, 'utf8').catch(() => '')))
  if (!isPlainRecord(file)) return {}
  const sessionId = stringValue(file.sessionId)
  return isAgentSessionId('claude', sessionId) ? { sessionId, processStatus: stringValue(file.status) } : {}
}

/**
 * Undefined where the system cannot tell, and until Claude Code has made the folder. To be called only when its disk has
 * just answered: the system keeps the whole process waiting for it.
 */
export function watchClaudeProcessFile(
  home: string,
  processId: number,
  changed: () => void,
): FSWatcher | undefined {
  try {
    const watcher = watch(join(home, FOLDER), (_, name) => {
      if (name === `${processId}.json`) changed()
    })
    return watcher.on('error', () => watcher.close())
  } catch {
    return undefined
  }
}

/** Wherever it was started. */
export async function isOpenInClaude(home: string, sessionId: string): Promise<boolean> {
  const folder = join(home, FOLDER)
  for (const name of await askDisk(folder, () => readdir(folder).catch(() => []))) {
    const processId = Number.parseInt(name, 10)
    const file = await readClaudeProcessFile(home, processId)
    if (file.sessionId?.toLowerCase() !== sessionId.toLowerCase()) continue
    // The file of one that was killed stays, and its number may be another program's by now.
    if ((await readWords(processId)).some(word => word.includes('claude'))) return true
  }
  return false
}
