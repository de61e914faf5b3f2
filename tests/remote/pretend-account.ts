import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** The environment in which programs take the present user for another account. Its files go into `folder`. */
export function pretendAccount(
  folder: string,
  name: string,
  home: string,
  passwordHash = '*',
  shell = '/bin/bash',
): Record<string, string> {
  const group = process.getgid?.()
  const accounts = [
    `${name}:${passwordHash}:${process.getuid?.()}:${group}::${home}:${shell}`,
    'sshd:*:65533:65533::/run/sshd:/bin/false',
  ]
  writeFileSync(join(folder, 'passwd'), `${accounts.join('\n')}\n`)
  writeFileSync(join(folder, 'group'), `${name}:x:${group}:\n`)
  return {
    LD_PRELOAD: 'libnss_wrapper.so',
    NSS_WRAPPER_PASSWD: join(folder, 'passwd'),
    NSS_WRAPPER_GROUP: join(folder, 'group'),
  }
}

/**
 * ssh ignores HOME and would read the keys and the configuration of whoever runs the tests. In this environment it
 * reads `sshFolder`. The account's home is not HOME itself, or the local service would register with systemd.
 */
export function sshClientAccount(home: string): { environment: Record<string, string>; sshFolder: string } {
  const account = join(home, 'account')
  const sshFolder = join(account, '.ssh')
  mkdirSync(sshFolder, { recursive: true, mode: 0o700 })
  return { environment: pretendAccount(account, 'client', account), sshFolder }
}
