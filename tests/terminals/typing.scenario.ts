import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createServiceClient } from '../../src/infrastructure/service-client/service-client'
import { resolveProtocolSchemaPath } from '../../src/infrastructure/wire/wire-message'
import { type DrivenApp, startApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await startApp()
  window = await app.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.click('button', 'Update service')
  await window.waitFor('.connection-dot.connected')
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
})
afterAll(async () => {
  expect(app.pageErrors).toEqual([])
  await app.stop()
})

const pathOf = (name: string) => join(app.home, name)
const contentOf = (name: string) => (existsSync(pathOf(name)) ? readFileSync(pathOf(name), 'utf8') : '')

test('vim edits and saves a file', async () => {
  writeFileSync(pathOf('poem.txt'), 'first\nsecond\nthird\n')
  await window.type('vim -u NONE poem.txt\n')
  await window.waitUntil('quilfen')
  await new Promise(resolve => setTimeout(resolve, 1000))
  await window.press('ArrowDown')
  await window.type('A one')
  await window.press('Control+KeyW')
  await window.type('line')
  await window.press('Control+BracketLeft')
  await window.type(':wq\n')
  await expect.poll(() => contentOf('poem.txt')).toBe('first\nsecond line\nthird\n')
})

test('a long paste arrives whole, also when another client takes control meanwhile', async () => {
  const text = Array.from({ length: 120_000 }, (_, index) => `line ${index} of the paste`).join('\n')
  const sum = createHash('sha256').update(`${text}\n`).digest('hex')
  const client = createServiceClient(resolveProtocolSchemaPath(), { attachmentId: 'other', deviceId: 'other' })
  await client.connect(join(app.home, 'Library/Application Support/QuilfenSSH/run/service.sock'), '0.5.70')
  const { temporaryTabs } = await client.getSnapshot()

  await window.type('tee pasted | sha256sum > sum\n')
  await new Promise(resolve => setTimeout(resolve, 1000))
  const t0 = Date.now()
  await window.evaluate(`{
    const data = new DataTransfer()
    data.setData('text/plain', ${JSON.stringify(`${text}\n`)})
    document.activeElement.dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }))
  }`)
  for (let i = 0; i < 3; i++) { await client.acquireControl(temporaryTabs[0]!.id, true); await new Promise(r => setTimeout(r, 30)) }
  await window.press('Control+KeyD')
  await expect.poll(() => contentOf('sum'), { timeout: 30000 }).toContain(sum)
  console.log('paste took', Date.now() - t0, text.length)
  client.close()
})
