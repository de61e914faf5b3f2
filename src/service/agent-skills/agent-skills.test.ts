/*
 * Tests the skills from three sides: installing, renewing and removing them through a running
 * service, their texts against the list of operations, and the status line's way into and out of
 * Claude Code's settings.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { installProgram } from '../testing/install-program'
import { startTestService } from '../testing/test-service'
import { OPERATIONS } from '../tool/operations'
import { withoutStatusLine, withStatusLine } from './claude-status-line'
import { SKILL_TEXTS } from './plug-in'

const SKILL = 'quilfen-terminal-control'

test('a skill comes and goes with a click, is renewed, and needs its agent', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  // Replaces the path instead of extending it, so that agents on the machine that runs the test
  // are not found.
  writeFileSync(join(service.home, '.bash_profile'), 'PATH=~/tools')
  const installed = async (provider: 'agy' | 'codex') =>
    (await client.getAgentIntegrationStatus(provider)).installedSkills
  for (const [provider, program] of [
    ['codex', 'codex'],
    ['claude-code', 'claude'],
    ['agy', 'agy'],
  ] as const) {
    await expect(client.setAgentIntegrationSkill(provider, SKILL, true)).rejects.toThrow(
      `This machine does not know the command: ${program}`,
    )
  }
  expect([await installed('agy'), await installed('codex')]).toEqual([[], []])

  installProgram(service.home, 'agy', '#!/bin/sh')
  const plugIn = join(service.home, '.gemini/config/plugins/quilfen-terminal-skill')
  const skillFile = join(plugIn, 'skills', SKILL, 'SKILL.md')
  await client.setAgentIntegrationSkill('agy', SKILL, true)
  expect(await installed('agy')).toEqual([SKILL])
  const text = readFileSync(skillFile, 'utf8')
  writeFileSync(skillFile, 'As an earlier build had it')
  // One that was uninstalled has left its copy, and keeps nobody else from the new words.
  const left = join(service.home, '.codex/plugins/cache/quilfen/quilfen-terminal-skill/1/skills', SKILL)
  // This folder makes Codex count as having the skill, though its program is absent. Its renewal
  // fails, and must not stop that of `agy`.
  mkdirSync(left, { recursive: true })
  await service.restart()
  // The renewal may still be running when the restart is done.
  await expect.poll(() => readFileSync(skillFile, 'utf8')).toBe(text)

  const later = await service.connect('a')
  await later.setAgentIntegrationSkill('agy', SKILL, false)
  // Without its last skill the whole plug-in goes, not just the skill's folder.
  expect(existsSync(plugIn)).toBe(false)
})

test('agents learn by a skill of every command for them', () => {
  const texts = Object.values(SKILL_TEXTS).join()
  const tools = Object.keys(OPERATIONS).map(name => `quilfen_${name.replace(' ', '_')}`)
  // Checks one direction only: each operation must be named in some skill, but the skills may hold
  // further `quilfen_` words.
  expect(texts.match(/quilfen_\w+/g)).toEqual(expect.arrayContaining(tools))
})

// The nested `statusLine` of the first case does not count, as only one at the top level keeps
// ours out.
test.each([
  ['{\n\t"a":   1,\n\t"b": {"statusLine": {}} }\n', true],
  ['{}', true],
  ['{"a": "}", "statusLine": {"type": "command", "command": "mine"}}', false],
  ['{\n  // A comment\n}', false],
  ['', false],
])('our status line joins the settings %j: %s', (text, joins) => {
  const joined = withStatusLine(text)
  expect(joined !== undefined).toBe(joins)
  expect(withoutStatusLine(text)).toBeUndefined()
  if (joined === undefined) return
  expect(withStatusLine(joined)).toBeUndefined()
  // Here our entry comes first, with any comma after it instead of before it, so that both ways of
  // cutting it out are tried.
  const moved = JSON.stringify({ statusLine: JSON.parse(joined).statusLine, ...JSON.parse(joined) })
  for (const settings of [joined, moved]) {
    expect(JSON.parse(withoutStatusLine(settings)!)).toEqual(JSON.parse(text))
  }
  expect(withoutStatusLine(joined)!.replace(/\s/g, '')).toBe(text.replace(/\s/g, ''))
  // What the user wrote before the last brace must be there unchanged, spaces and all.
  expect(joined).toContain(text.trim().slice(0, -1).trimEnd())
})
