// npm start: sets up, builds what has changed and opens the window.
import { spawn } from 'node:child_process'
import { statSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { copyOfBuild } from './copy-of-build.mjs'
import { root } from './root.mjs'
import { setUp } from './setup.mjs'
import { userEnvironment } from './user-environment.mjs'

// A Mac's sudo keeps the home folder. What root writes there its owner could not read, and no later start would succeed.
if (process.env.SUDO_UID && process.getuid() === 0 && statSync(homedir()).uid !== 0) {
  console.error(`Start Quillfen Terminal without sudo: ${homedir()} is not root's.`)
  process.exit(1)
}
if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
  console.error('Quillfen Terminal needs a display: start it from a desktop session.')
  process.exit(1)
}
// Before the build, which sets variables of its own.
const env = userEnvironment()
const isSetUp = setUp()
const { build } = await import('./build.mjs')
await build()
await isSetUp

// Whoever ends all that Node.js runs means hanging servers, not this. The application names itself as well.
if (process.platform === 'linux') process.title = 'quillfen-start'
const core = spawn(
  process.execPath,
  [join(copyOfBuild(root), 'app/core/start.js'), '--set-up', ...process.argv.slice(2)],
  {
    stdio: 'inherit',
    // As for the service: calls to a network drive that has gone hold their threads.
    env: { ...env, UV_THREADPOOL_SIZE: '16' },
    // npm runs this in the checkout, but a path such as "." is meant where it was typed.
    cwd: process.env.INIT_CWD,
  },
)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => core.kill(signal))
// Node.js aborts when it exits after its terminal has closed. A signal ends it as it should.
process.once('SIGHUP', signal => {
  core.kill(signal)
  process.kill(process.pid, signal)
})
core.on('exit', code => process.exit(code ?? 1))
