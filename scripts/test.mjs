// npm test: sets up, builds, and runs every check. Types and lint are checked beside the build.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { root } from './root.mjs'
import { setUp } from './setup.mjs'

// The programs that the tests run, then their SSH host and their desktop.
const isSetUp = setUp(
  ['fish', 'git', 'htop', 'less', 'sqlite3', 'tcsh', 'vim', 'zsh'],
  [
    'openssh-server',
    'libnss-wrapper',
    'openssl',
    'iproute2',
    'dbus-daemon',
    'dbus-bin',
    'gnome-keyring',
    'fonts-noto-cjk',
    'perl',
  ],
)
const { check } = await import('./check.mjs')
const checked = check()
const { build } = await import('./build.mjs')
await build()
await isSetUp
if (!(await checked)) process.exit(1)
const tests = spawn(join(root, 'node_modules/.bin/vitest'), ['run', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
const ended = once(tests, 'exit')
// Beside the first tests, since only those of remote machines need them, and wait for them.
const { makeRemoteArtifacts } = await import('./remote-artifacts.mjs')
await makeRemoteArtifacts().catch(error => {
  tests.kill()
  throw error
})
const [status] = await ended
process.exit(status ?? 1)
