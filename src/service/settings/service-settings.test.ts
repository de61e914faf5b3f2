/*
 * Checks with an accounts file of its own that followAccount passes on a changed shell and leaves
 * a chosen one alone.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { followAccount, openServiceSettings } from './service-settings'

test('terminals get the new shell of the account, unless another one was chosen', async () => {
  const folder = mkdtempSync(join(homedir(), 'settings-'))
  const settings = openServiceSettings(join(folder, 'settings.json'))
  const accounts = join(folder, 'accounts')
  const changeShell = async (shell: string) => {
    // Another user's line comes first, so the account must be found by its user number.
    writeFileSync(accounts, `other:x:4242:0::/:/bin/other\nada:x:${process.getuid!()}:0::/:${shell}\n`)
    await followAccount(settings, accounts)
    return settings.value.shellPath
  }
  expect(await changeShell('/bin/fish')).toBe('/bin/fish')
  settings.set({ ...settings.value, shellPath: '/bin/zsh' })
  // The chosen /bin/zsh differs from the former /bin/fish and therefore stays.
  expect(await changeShell('/bin/ksh')).toBe('/bin/zsh')
  await settings.finish()
})
