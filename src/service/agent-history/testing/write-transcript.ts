import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

/** What the real programs wrote, with the id that it has there and the place where each keeps it. */
const SAMPLES = {
  claude: ['34ae5667-a55e-4941-be1a-1f2abc6fa654', '.claude/projects/-project/ID.jsonl'],
  codex: ['01a2b334-7fe5-70b2-809a-b132c5308524', '.codex/sessions/2026/12/26/rollout-2026-ID.jsonl'],
  gemini: ['02fca76d-b617-4184-a448-564a53085ee1', '.gemini/tmp/project/chats/session-ID.jsonl'],
  pi: ['01a2b334-6bf9-747a-83cb-229e8ef23229', '.pi/agent/sessions/--project--/2026_ID.jsonl'],
} as const

/** Leaves a conversation in a home folder, as if the agent had had it in `folder`. */
export function writeTranscript(home: string, provider: keyof typeof SAMPLES, folder: string) {
  const [sampleId, place] = SAMPLES[provider]
  const sessionId = randomUUID()
  const path = join(home, place.replace('ID', provider === 'gemini' ? sessionId.slice(0, 8) : sessionId))
  const sample = readFileSync(join(import.meta.dirname, `${provider}.jsonl`), 'utf8')
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, sample.replaceAll(sampleId, sessionId).replaceAll('/home/user/project', folder))
  if (provider === 'gemini') {
    writeFileSync(join(home, '.gemini/projects.json'), JSON.stringify({ projects: { [folder]: 'project' } }))
  }
  return { sessionId, path }
}

/** The same, as if it had happened at this moment. Limits are reset in two hours. */
export function writeTranscriptOfNow(...where: Parameters<typeof writeTranscript>) {
  const written = writeTranscript(...where)
  const resetsAt = Math.round(Date.now() / 1000) + 2 * 60 * 60
  const text = readFileSync(written.path, 'utf8')
    .replace(/2026-12-26T\d\d:\d\d:\d\d\.\d+Z/g, new Date().toISOString())
    .replace(/"resets_at":\d+/g, `"resets_at":${resetsAt}`)
  writeFileSync(written.path, text)
  return written
}
