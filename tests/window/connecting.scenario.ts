import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type DrivenApp, startApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import { processesWith } from '../driver/processes'

let home: string
let apps: DrivenApp[] = []

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'quillfen-home-'))
})
afterEach(async () => {
  for (const app of apps) await app.stop()
  apps = []
  await rm(home, { recursive: true, maxRetries: 10 })
})

async function start(): Promise<DrivenApp> {
  const app = await startApp({ home })
  apps.push(app)
  return app
}

/** The processes of this home folder whose command line has this part. */
function processIds(part: string): number[] {
  return processesWith(`HOME=${home}`)
    .filter(({ command }) => command.includes(part))
    .map(({ pid }) => pid)
}

test('a first start asks for the language, then for the service, and installs nothing unasked', async () => {
  const window = await (await start()).mainWindow()
  await window.evaluate(`{
    const { chooseLanguage } = quilfen
    globalThis.choices = []
    quilfen.chooseLanguage = code => choices.push(code) && chooseLanguage(code)
  }`)
  await window.waitFor('dialog', 'Choose your language')
  await window.press('Escape')
  await window.press('Escape')
  await window.press('Enter')
  await window.press('Enter')
  await window.waitFor('dialog', 'Update Quillfen service')
  expect(await window.evaluate('choices')).toEqual(['en'])

  await window.press('Enter')
  await window.waitFor('.connection-card', 'Not connected to This Mac')
  await window.waitFor('.connection-card', 'Service update required')
  expect(processIds('quilfen-service')).toEqual([])

  await window.click('button', 'Retry')
  await window.click('button', 'Update service')
  await window.waitFor('[role=progressbar]')
  await window.waitForGone('.connection-block')
  expect(apps[0]!.pageErrors).toEqual([])
})

test('a lost service comes back by itself with its terminals, and a restart asks nothing', async () => {
  const window = await connectedWindow(await start())
  await window.evaluate('quilfen.createTemporaryTab()')
  const shells = processIds('bash')
  expect(shells).toHaveLength(1)

  process.kill(processIds('quilfen-service.js')[0]!, 'SIGKILL')
  await window.waitFor('.connection-card', 'This Mac is offline')
  await window.waitForGone('.connection-block')
  expect(processIds('bash')).toEqual(shells)

  apps[0]!.process.kill('SIGTERM')
  await apps[0]!.exited
  const next = await (await start()).mainWindow()
  await next.waitFor('.connection-dot.connected')
  await next.waitForGone('dialog')
  const { temporaryTabs } = await next.evaluate<{ temporaryTabs: unknown[] }>('quilfen.getSnapshot()')
  expect(temporaryTabs).toHaveLength(1)
})
