/*
 * Puts a script named systemctl first in PATH and checks when tellSSHAgent calls it, and with
 * which words.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { tellSSHAgent } from './tell-ssh-agent'

test.runIf(process.platform === 'linux')('systemd hears of a living SSH agent of the desktop', async () => {
  const folder = mkdtempSync('/tmp/q-')
  onTestFinished(() => {
    vi.unstubAllEnvs()
    rmSync(folder, { recursive: true })
  })
  const [agent, heard] = [join(folder, 'agent'), join(folder, 'heard')]
  writeFileSync(agent, '')
  // Its second argument is the command, its third the name of a variable. The eval writes down
  // that variable's value, which proves that the call also passes on the environment.
  writeFileSync(join(folder, 'systemctl'), `#!/bin/sh\neval "echo $2 \\$$3" >> ${heard}\n`, { mode: 0o755 })
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`)

  vi.stubEnv('SSH_AUTH_SOCK', join(folder, 'gone'))
  await tellSSHAgent()
  vi.stubEnv('SSH_AUTH_SOCK', agent)
  vi.stubEnv('SSH_CONNECTION', '192.0.2.1 1 192.0.2.2 22')
  await tellSSHAgent()
  // Neither a socket that is gone nor an agent from an SSH login was announced.
  expect(existsSync(heard)).toBe(false)

  vi.stubEnv('SSH_CONNECTION', undefined)
  await tellSSHAgent()
  expect(readFileSync(heard, 'utf8')).toBe(`import-environment ${agent}\n`)
})
