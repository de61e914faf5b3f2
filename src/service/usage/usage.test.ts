/*
 * Drives a whole test service through its client, with transcripts written into its home folder,
 * and checks the sums, the limits and what survives a restart. Each test starts a service of its
 * own. Most expected sums are built from answers of 147 tokens, 140 of them input.
 */
import { appendFileSync, copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { writeTranscriptOfNow } from '../agent-history/testing/write-transcript'
import { installProgram } from '../testing/install-program'
import { startTestService } from '../testing/test-service'

const HOUR_MS = 60 * 60_000

async function start() {
  const service = await startTestService()
  const { home } = service
  writeFileSync(join(home, '.bash_profile'), 'PATH=~/tools:~/.stand-ins:/usr/bin:/bin')
  const write = (provider: Parameters<typeof writeTranscriptOfNow>[1], folder = 'project') =>
    writeTranscriptOfNow(home, provider, join(home, folder)).path
  return { service, home, write, client: await service.connect('a') }
}

const seconds = (fromNowMs: number) => Math.round((Date.now() + fromNowMs) / 1000)

test('the tokens of all agents are summed, and nothing is counted twice', async () => {
  const { home, write, client } = await start()
  expect(await client.getUsageSnapshot(30)).toMatchObject({ historyAvailable: false, providers: [] })
  // Far beyond the 366 days allowed. The cast only gets the number past the type check.
  await expect(client.getUsageSnapshot((2 ** 32 - 1) as 90)).rejects.toThrow('at most')
  // Installed but never used, so it shows up without a summary, as the `null` in the list below.
  installProgram(home, 'agy', '')

  const claude = write('claude')
  // The same answers under another file name must add neither tokens nor a session.
  copyFileSync(claude, claude.replace(/[^/]*$/, '00000000-0000-4000-8000-000000000000.jsonl'))
  const helper = JSON.parse(
    readFileSync(claude, 'utf8')
      .split('\n')
      .find(line => line.includes('"usage"'))!,
  )
  mkdirSync(claude.replace('.jsonl', '/subagents'), { recursive: true })
  // A new id makes this an answer of its own, worth another 147 tokens, whereas the one with an
  // impossible time adds nothing.
  helper.message.id = 'of-a-sub-agent'
  const outOfTime = { ...helper, timestamp: 1e300, message: { ...helper.message, id: 'out-of-time' } }
  const lines = [helper, outOfTime].map(line => `${JSON.stringify(line)}\n`)
  writeFileSync(claude.replace('.jsonl', '/subagents/agent-a1.jsonl'), lines.join(''))
  write('codex', 'other')
  write('gemini')
  write('pi')

  const found = await client.getUsageSnapshot(7, 'full')
  const tokens = found.providers.map(({ kind, summary }) => [kind, summary && Number(summary.totalTokens)])
  expect(tokens).toEqual([
    ['codex', 147],
    ['claude', 3 * 147 + 141 + 147],
    ['agy', null],
    ['gemini', 3 * 147],
    ['pi', 3 * 147 + 141],
  ])
  // Codex gives 1 answer, Claude 5, Gemini 3 and Pi 4, which makes 13. Two of them have 141 tokens
  // instead of 147, so the total is 1911 - 12 = 1899.
  expect(found).toMatchObject({
    historyAvailable: true,
    scanError: '',
    summary: {
      totalTokens: String(13 * 147 - 2 * 6),
      inputTokens: String(13 * 140),
      cachedInputTokens: String(13 * 40),
      reasoningOutputTokens: '2',
      sessions: '4',
      events: '13',
      hasEstimatedCost: true,
      hasPartialCost: true,
      topProject: 'project',
    },
  })
  expect(found.daily).toHaveLength(7)
  expect(found.daily.reduce((sum, { totalTokens }) => sum + Number(totalTokens), 0)).toBe(13 * 147 - 12)
  expect(found.providers[0]!).toMatchObject({
    projectBreakdown: [{ label: 'other', totalTokens: '147' }],
    recentSessions: [{ projectLabel: 'other', model: 'gpt-6.3-astra', events: '1' }],
  })
})

test('the newest limits of Codex count until they are reset', async () => {
  const { write, client } = await start()
  const path = write('codex')
  const windows = async () => (await client.getUsageSnapshot(30)).providers[0]!.limitWindows
  expect(await windows()).toMatchObject([
    { windowMinutes: 300, usedPercent: 12, projectedPercent: expect.closeTo(20, 0) },
    { windowMinutes: 10080, usedPercent: 34, projectedPercent: expect.closeTo(34.4, 0) },
  ])

  // Two of the five hours are left, so 80 % went in 180 minutes. At that pace 300 minutes take
  // 133.3 %, and 100 % is reached 45 minutes from now.
  const told = { primary: { used_percent: 80, window_minutes: 300, resets_at: seconds(2 * HOUR_MS) } }
  // Reset a second ago, so this window must be gone from the answer.
  const passed = { used_percent: 50, window_minutes: 10080, resets_at: seconds(-1000) }
  const payload = { type: 'token_count', rate_limits: { limit_id: 'codex', ...told, secondary: passed } }
  // A second ahead, so that this line is newer than what the transcript held.
  const timestamp = new Date(Date.now() + 1000).toISOString()
  appendFileSync(path, `${JSON.stringify({ timestamp, type: 'event_msg', payload })}\n`)
  const [window, ...others] = await windows()
  expect(window).toMatchObject({ usedPercent: 80, projectedPercent: expect.closeTo(133.3, 0) })
  // After 225 of the 300 minutes.
  expect(Number(window!.exhaustedAtUnixMs) / HOUR_MS).toBeCloseTo(Date.now() / HOUR_MS + 0.75, 1)
  expect(others).toEqual([])
})

test('after a restart of the service, only new lines are read', async () => {
  const { service, write, client } = await start()
  const path = write('pi')
  const total = async (from: typeof client) => Number((await from.getUsageSnapshot(30)).summary!.totalTokens)
  expect(await total(client)).toBe(582)

  await service.restart()
  const text = readFileSync(path, 'utf8')
  const answer = text.split('\n').findLast(line => line.includes('"usage"'))!
  // The replaced word is as long as the old one, so the part read before keeps its size but no
  // longer has any usage. A total of 582 + 147 therefore shows that the old answers were
  // remembered, and the full read below finds only the added 147.
  writeFileSync(path, `${text.replaceAll('"usage"', '"other"')}${answer.replace('"id":"', '"id":"new-')}\n`)
  expect(await total(await service.connect('a'))).toBe(582 + 147)
  const again = await (await service.connect('b')).getUsageSnapshot(30, 'full')
  expect(again.summary!.totalTokens).toBe('147')
})
