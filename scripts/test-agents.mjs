// npm run test:agents: plays the tours with the real agents, in a network that has nothing but loopback.
import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { installAgents } from './install-agents.mjs'
import { root } from './root.mjs'
import { setUp } from './setup.mjs'

/**
 * The path found here goes into the shell command below, so a folder such as /usr/sbin need not be
 * in PATH.
 */
const ip = ['/usr/bin/ip', '/usr/sbin/ip'].find(path => existsSync(path))
if (process.platform !== 'linux' || !ip) {
  console.error('The tours need Linux with iproute2, to keep the agents from the internet.')
  process.exit(1)
}
const isSetUp = setUp(['git'])
const programs = installAgents()
const { build } = await import('./build.mjs')
await build()
await isSetUp
const vitest = [join(root, 'node_modules/.bin/vitest'), 'run', '--config', 'tests/agents/vitest.config.ts']
/**
 * A new network namespace starts with loopback down, and only root within it may raise it, which
 * --map-root-user provides. The second "sh" fills $0, so "$@" is exactly vitest with its
 * arguments.
 */
const alone = ['--map-root-user', '--net', 'sh', '-c', `${ip} link set lo up && exec "$@"`, 'sh']
const tours = spawnSync('unshare', [...alone, ...vitest, ...process.argv.slice(2)], {
  cwd: root,
  env: { ...process.env, QUILLFEN_TEST_AGENTS: programs },
  stdio: 'inherit',
})
// The status is null when a signal ended the run or unshare could not start, which counts as
// failure.
process.exit(tours.status ?? 1)
