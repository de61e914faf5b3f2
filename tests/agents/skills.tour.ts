import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { servicePaths } from '../../src/service/service-paths'
import { REAL_AGENTS } from './agent-home'
import { openAgentWindow } from './agent-window'

test('agents work in a second terminal once they have the skill, and keep their settings when it goes', async () => {
  const { app, window, client, model, pane } = await openAgentWindow()
  const at = (path: string) => join(app.home, path)
  writeFileSync(at('.codex/config.toml'), `# My own\n${readFileSync(at('.codex/config.toml'), 'utf8')}`)
  const settings = () => ({
    codex: readFileSync(at('.codex/config.toml'), 'utf8'),
    claude: JSON.parse(readFileSync(at('.claude/settings.json'), 'utf8')),
  })
  const before = settings()

  const installed = await window.evaluate('quilfen.installAllAgentIntegrations()')
  const installedSkills = [
    'quilfen-terminal-control',
    'quilfen-browser-control',
    'quilfen-browser-review',
    'quilfen-change-review',
  ] as const
  expect(installed).toMatchObject(['codex', 'claude-code'].map(provider => ({ provider, installedSkills })))
  // Claude Code goes on without its copy.
  rmSync(at('.claude/plugins/cache/quilfen'), { recursive: true })
  expect(await client.getAgentIntegrationStatus('claude-code')).toMatchObject({ installedSkills })
  for (const kind of ['claude', 'codex'] as const) {
    await pane.send(REAL_AGENTS[kind].start)
    await pane.untilState('IDLE')
    const asked = model.requests.length
    await pane.send('DO:pane')
    while (!(await pane.screen()).includes('The tool has run.')) {
      await expect.poll(async () => (await pane.agent())?.state).toMatch(/NEEDS_ACTION|COMPLETED_UNREAD|IDLE/)
      if ((await pane.agent())?.state === 'NEEDS_ACTION') await pane.answer('Enter')
    }
    const told = JSON.stringify(model.requests.slice(asked))
    expect(told).toContain('\\n42 is the answer')
    expect(told).toContain('quilfen-terminal-control')
    // Codex names its skills and servers, and describes only the latter.
    expect(told).toContain('terminals beside your own')
    await pane.send(REAL_AGENTS[kind].exit)
    await pane.untilState('EXITED')
  }

  for (const provider of ['codex', 'claude-code'] as const) {
    for (const skill of installedSkills) await client.setAgentIntegrationSkill(provider, skill, false)
  }
  const { claude, codex } = settings()
  // Codex has added notes of its own.
  expect(codex).toContain(before.codex)
  expect(codex).not.toContain('quilfen')
  expect(claude).toEqual({ ...before.claude, enabledPlugins: {}, extraKnownMarketplaces: {} })
  expect(existsSync(at('.codex/plugins/cache/quilfen/quilfen-terminal-skill'))).toBe(false)
})

test('Claude Code tells its limits to the silent status line', async () => {
  const { app, client, pane } = await openAgentWindow()
  await client.setAgentIntegrationSkill('claude-code', 'quilfen-terminal-control', true)
  await pane.send('env -u ANTHROPIC_API_KEY CLAUDE_CODE_OAUTH_TOKEN=sk-ant-oat01-made-up claude')
  await pane.untilState('IDLE')
  await pane.send('DO:hello')
  await expect.poll(pane.screen).toContain('Hello from')
  const told = join(servicePaths(app.home).state, 'heard-limits.json')
  await expect
    .poll(() => JSON.parse(readFileSync(told, 'utf8')))
    .toMatchObject({ claude: { windows: [{ usedPercent: 12 }, { usedPercent: 34 }] } })
})
