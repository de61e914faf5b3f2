/*
 * Sends the settings requests through a connected client and follows them from refusal through
 * replacement to what is left after a restart.
 */
import { expect, test, vi } from 'vitest'
import { startTestService } from '../testing/test-service'

test('settings are replaced as a whole, by whoever has seen the latest', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const settings = await client.getServiceSettings()
  expect(settings).toMatchObject({ scrollbackLines: 10_000, retainSessionsAfterLastDetach: true })
  // Each change breaks one rule: a name without a path, a folder, a file that is no program, and
  // one line fewer than the least of 100.
  const refused = [
    { shellPath: 'bash' },
    { shellPath: '/tmp' },
    { shellPath: '/etc/passwd' },
    { scrollbackLines: 99 },
  ]
  for (const change of refused) {
    await expect(client.replaceServiceSettings({ ...settings, ...change })).rejects.toMatchObject({
      name: 'INVALID_ARGUMENT',
    })
  }
  const replaced = await client.replaceServiceSettings({ ...settings, shellPath: '/bin/sh' })
  expect(replaced).toEqual({ ...settings, shellPath: '/bin/sh', version: '2' })
  // These settings still carry version 1, while the replacement above has made it 2.
  await expect(client.replaceServiceSettings(settings)).rejects.toMatchObject({ name: 'STALE_REVISION' })

  const agents = await client.getAgentSettings()
  expect(agents).toMatchObject({ codexResumeCommand: 'codex', launchCommands: { gemini: 'gemini' } })
  await client.replaceAgentSettings({ ...agents, codexResumeCommand: 'codex --quiet' })
  // The event may arrive after the answer. The list must match in length, so replacing the service
  // settings earlier has announced nothing.
  await vi.waitFor(() => expect(client.events).toMatchObject([{ reason: 'AGENT_SETTINGS_CHANGED' }]))
  await expect(client.replaceAgentSettings(agents)).rejects.toMatchObject({ name: 'STALE_REVISION' })
  await service.restart()
  const next = await service.connect('a')
  expect(await next.getServiceSettings()).toEqual(replaced)
  expect(await next.getAgentSettings()).toMatchObject({ codexResumeCommand: 'codex --quiet', version: '2' })
})
