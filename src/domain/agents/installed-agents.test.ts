/*
 * Runs InstalledAgentStore on a hand-set clock and a fake check that logs each command, to show
 * when it asks again and what it offers meanwhile.
 */
import { setImmediate as answers } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { InstalledAgentStore, installedAgentList } from './installed-agents'
import { DEFAULT_LAUNCH_COMMANDS as commands } from './launch-agents'

test('a machine is asked once for each command in 30 s, and its old answers hold meanwhile', async () => {
  let now = 0
  const installed = ['pi', 'claude']
  const asked: string[] = []
  const store = new InstalledAgentStore(
    async (_, command) => {
      asked.push(command)
      if (!installed.includes(command)) throw new Error('Unknown')
      return true
    },
    () => now,
  )
  const offered = (scope: string | null = 'here') => installedAgentList(store.status(scope, commands))

  store.revalidate('here', commands)
  // The first checks are still running, so this call adds none to the seven.
  store.revalidate('here', commands)
  expect(offered()).toBeNull()
  await answers()
  expect([offered(), offered('there'), offered(null)]).toEqual([['claude-code', 'pi'], null, null])
  now = 29_999
  // ' pi ' is trimmed to a known key and an empty command is skipped, so only the changed Gemini
  // command is new.
  store.revalidate('here', { ...commands, pi: ' pi ', agy: '', gemini: 'gemini --yolo' })
  expect(asked.slice(7)).toEqual(['gemini --yolo'])
  await answers()

  installed.push('codex')
  now = 30_000
  const version = store.getVersion()
  store.revalidate('here', commands)
  expect(offered()).toEqual(['claude-code', 'pi'])
  await answers()
  // All seven were asked again, but only the answer for codex differs, hence one step of the
  // version.
  expect([offered(), store.getVersion()]).toEqual([['claude-code', 'codex', 'pi'], version + 1])
})
