import { beforeAll, expect, test } from 'vitest'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { terminalWindow } from '../terminals/terminal-window'

let window: DrivenWindow

const SERVER = {
  connectionId: '3f0e8a52-4c1d-4b7e-9a55-0d6c2f7b1e11',
  serviceId: '',
  displayName: 'Far away',
  hostnames: ['far.example'],
  hostKeyFingerprints: [`SHA256:${'a'.repeat(43)}`],
  sshUsername: 'someone',
  sshPort: 22,
  credentialId: '',
  credentialKind: 'system-agent',
  operatingSystem: '',
  architecture: '',
  lastKnownServiceVersion: '',
  createdAtUnixMs: '0',
  updatedAtUnixMs: '0',
}

beforeAll(async () => {
  window = await terminalWindow(await launchApp())
  await window.evaluate(`quilfen.saveConnectionProfile(${JSON.stringify(SERVER)})`)
})

const openers: [string, string, () => Promise<void>][] = [
  ['the menu of the plus', '.new-tab-kind-menu', () => window.rightClick('.new-tab-button')],
  ['a tab’s menu', '.placed-menu', () => window.rightClick('.view-tab')],
  ['the servers', '.server-switcher-menu', () => window.click('.server-switcher-trigger')],
  ['the notifications', '.notification-history', () => window.click('.notification-history-button')],
]

test.each(openers)('%s holds the keyboard until Escape', async (_, opened, open) => {
  await open()
  await window.waitFor(opened)
  for (let press = 0; press < 9; press++) {
    await window.press('Tab')
    expect(await window.evaluate(`document.activeElement.closest('${opened}') !== null`)).toBe(true)
  }
  await window.press('Escape')
  await window.waitForGone(opened)
  await window.waitFor('.terminal-native-input:focus')
})

test('a menu within a menu gives the keyboard back to it', async () => {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-menu-button')
  await window.waitFor('.machine-menu')
  await window.press('Escape')
  await window.waitForGone('.machine-menu')
  await window.press('End')
  await window.waitFor('.add-server-row:focus')
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')
})

test('a menu goes on being used when the item with the keyboard vanishes', async () => {
  await window.rightClick('.view-tab')
  await window.press('ArrowDown')
  await window.evaluate(`document.querySelector('.placed-menu :focus').remove()`)
  await window.waitFor('.placed-menu:focus')
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')
})

test('what comes in front behind a question has the keyboard after it', async () => {
  await window.press('Meta+KeyD')
  await window.waitFor('.pane-header')
  await window.waitFor('.is-focused .terminal-native-input:focus')
  await window.evaluate(
    `void setTimeout(() => document.querySelector('.is-focused .pane-close').click(), 2000)`,
  )
  await window.click('.menu-bar button', 'File')
  await window.click('.menu-item', 'Open File or Folder')
  await window.waitFor('.path-chooser')
  await window.waitForGone('.pane-header')
  await window.press('Escape')
  await window.waitForGone('.path-chooser')
  await window.waitFor('.terminal-native-input:focus')
})
