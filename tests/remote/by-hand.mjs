// Keeps the tests' SSH host running until the input ends, for trying the application by hand:
// node tests/remote/by-hand.mjs
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { buildNodeProgram } from '../../scripts/build-node-program.mjs'
import { root } from '../../scripts/root.mjs'

const folder = join(root, 'dist/ssh-host')
// The host is written in TypeScript, so it is built first and imported by its path afterwards; a
// static import would look for the result before it exists.
await buildNodeProgram(join(root, 'tests/remote/ssh-host.ts'), folder)
const { startSSHHost } = await import(join(folder, 'ssh-host.js'))
const host = await startSSHHost()
/**
 * Only the named fields are overwritten, so "slow" after "down" leaves the line down. "up" holds a
 * copy of the line taken at the start and thereby undoes the others.
 */
const change = line => () => Object.assign(host.line, line)
const faults = new Map([
  ['cut', () => host.cut()],
  ['down', change({ state: 'down' })],
  ['silent', change({ state: 'silent' })],
  ['slow', change({ roundTripMs: 80, bitsPerSecond: 10e6 })],
  ['rekey', () => host.changeHostKey()],
  ['up', change({ ...host.line })],
])

const { port, user, password, keyFile, fingerprint, home } = host
console.log({ host: '127.0.0.1', port, user, password, keyFile, fingerprint, home })
console.log(`Type one of: ${[...faults.keys()].join(', ')}.`)
const lines = createInterface(process.stdin)
// Closing the input ends the loop below, so the host is also stopped after Ctrl+C.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => lines.close())
for await (const line of lines) faults.get(line.trim())?.()
await host.stop()
