import { expect, test } from 'vitest'
import { DEFAULT_LAUNCH_AGENT_MENUS, type LaunchAgent } from './launch-agents'
import { launchAgentsFor, preferredLaunchAgent } from './offered-agents'

const commands = { pi: 'pi', codex: 'codex', gemini: ' ', agy: 'agy' }
const menus = { ...DEFAULT_LAUNCH_AGENT_MENUS, agy: { newTab: false, quickAsk: true } }

test.each<['newTab' | 'quickAsk', LaunchAgent[] | null, LaunchAgent[]]>([
  ['newTab', null, ['codex', 'pi']],
  ['quickAsk', null, ['codex', 'agy', 'pi']],
  ['quickAsk', ['pi', 'gemini'], ['pi']],
  ['quickAsk', [], []],
])('%s with %j installed offers %j', (menu, installed, offered) => {
  expect(launchAgentsFor(menu, commands, menus, installed)).toEqual(offered)
  expect(preferredLaunchAgent('pi', offered)).toBe(offered.includes('pi') ? 'pi' : null)
})
