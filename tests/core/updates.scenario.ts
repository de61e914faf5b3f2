/*
 * Installs a package into a temporary home and follows the application from there to a newer
 * release and on to its removal, while one vim process lives through the update. Releases are
 * written into a folder that a local HTTP server hands out, and the server holds back its answers
 * until the test opens it, so that both windows listen before the first notice. A release whose
 * installer fails is offered first, and a working one after it.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { generateKeyPairSync, type KeyObject } from 'node:crypto'
import { once } from 'node:events'
import {
  createReadStream,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { versions } from '../../src/generated/versions'
import { writeTree } from '../../src/service/testing/files'
import { testEnvironment } from '../../src/service/testing/test-environment'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'

interface Packaging {
  fillPackage(folder: string, version: string, feed: { address: string; key: KeyObject }): void
  writeRelease(folder: string, version: string, target: string, key: KeyObject): string
}

const VERSION = versions.products.desktop
const NEWER_VERSION = '99.0.0'
/**
 * The way leads through `current`, so the same path starts whichever version is installed at the
 * time.
 */
const PROGRAM = '.local/lib/quillfen-terminal/current/app/core/start.js'
const INSTALLED = { timeout: 30_000, interval: 100 }

test('an installed package tells of a newer version, and becomes it while vim runs', async () => {
  const { fillPackage, writeRelease }: Packaging = await import(
    new URL('../../scripts/package.mjs', import.meta.url).href
  )
  const folder = mkdtempSync(join(tmpdir(), 'quillfen-package-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }))
  const feed = await serveFeed(folder)
  const { privateKey: key } = generateKeyPairSync('ed25519')
  // Each call writes to the same target under the same version, so the working release later takes
  // the place of the broken one.
  const publish = (release: string) => writeRelease(release, NEWER_VERSION, join(folder, process.arch), key)

  const [release, broken, home] = ['release', 'broken', 'home'].map(name => join(folder, name)) as [
    string,
    string,
    string,
  ]
  fillPackage(release, VERSION, { address: feed.address, key })
  writeTree(home, { notes: '' })
  const installed = join(home, '.local/lib/quillfen-terminal')
  execFileSync(join(release, 'install'), { env: testEnvironment(home) })
  // Holds an installation as soon as it copies.
  writeTree(folder, { 'held/cp': '#!/bin/sh\nkill -STOP $PPID; exec /bin/cp "$@"\n' })
  writeTree(broken, { install: '#!/bin/sh\nyes "cp: app: No space left on device" | head -n 500; exit 1\n' })
  execFileSync('chmod', ['+x', join(folder, 'held/cp'), join(broken, 'install')])
  // The fake `cp` comes first in PATH and stops its parent, the installer, before it runs the real
  // one. So a second installation stands half done while the application starts.
  const installation = spawn(join(release, 'install'), {
    env: { ...testEnvironment(home), PATH: `${join(folder, 'held')}:/usr/bin:/bin` },
    stdio: 'ignore',
  })
  onTestFinished(() => void installation.kill('SIGKILL'))
  // An installation leaves a version folder and `current`; a third entry shows that the held one
  // has begun.
  await expect.poll(() => readdirSync(installed)).toHaveLength(3)
  publish(broken)

  const program = join(home, PROGRAM)
  const app = await launchApp({ home, program, words: ['--set-up'] })
  const window = await app.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.waitFor('.connection-dot.connected')
  installation.kill('SIGCONT')
  expect(await once(installation, 'exit')).toEqual([0, null])
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('vim -u NONE notes\n')
  await window.waitFor('.session-row', 'vim')
  const vim = () => processesWith(`HOME=${home}`).filter(({ command }) => command.startsWith('vim'))
  const running = vim()
  expect(running).toHaveLength(1)

  await (await launchApp({ home, program, words: ['--new-window'] })).exited
  const windows = await app.windows(2)
  for (const each of windows) {
    // Adding the boolean counts: true is 1, false is 0. Sorted, `[0, 1]` means that exactly one
    // window was told to announce the version, whichever it was, though both show the dot.
    await each.evaluate(`quilfen.onApplicationUpdateNotice(({ announce }) => {
      globalThis.announced = (globalThis.announced ?? 0) + announce
    })`)
  }
  feed.open()
  const inBoth = (step: (window: DrivenWindow) => Promise<unknown>) => Promise.all(windows.map(step))
  await inBoth(each => each.waitFor('.notification-history-button .notification-unread-dot'))
  expect((await inBoth(each => each.evaluate('announced'))).sort()).toEqual([0, 1])

  const update = async () => {
    await window.click('.notification-history-button')
    await window.click('.notification-entry button', 'Update')
  }
  await update()
  // The update starts in one window, but its failure shows in both, and closing the message in the
  // other one closes it in both.
  await inBoth(each => each.waitFor('dialog', 'No space left on the disk'))
  await windows[1]!.click('dialog button', 'Close')
  await inBoth(each => each.waitForGone('dialog'))

  renameVersion(release)
  publish(release)
  await update()
  expect(await app.exited).toBe(0)
  // The application ends to make way, and the updated one comes up by itself; until then, asking
  // for its window is repeated for up to 30 seconds.
  const updated = await vi.waitFor(() => app.mainWindow(), INSTALLED)
  await updated.click('button', 'Update service')
  await updated.waitFor('.connection-dot.connected')
  await updated.waitFor('.session-row', 'vim')
  // The same process as before, not a vim started anew.
  expect(vim()).toEqual(running)

  const remove = () =>
    spawnSync(join(release, 'install'), ['--remove'], { env: testEnvironment(home), encoding: 'utf8' }).stderr
  expect(remove()).toBe('Quillfen Terminal is running. Quit it first.\n')
  expect(readdirSync(installed)).toEqual([NEWER_VERSION, 'current'])
  await app.stop()
  expect([remove(), existsSync(installed)]).toEqual(['', false])
}, 180_000)

/** It answers nothing until it is opened. */
async function serveFeed(folder: string) {
  // The promise runs its function at once, so the real `open` is in place before the object is
  // returned.
  let open = () => {}
  const opened = new Promise<void>(resolve => {
    open = resolve
  })
  const server = createServer(async ({ url }, response) => {
    await opened
    createReadStream(join(folder, decodeURIComponent(url!))).pipe(response)
  })
  // Port 0 lets the system choose, and the port is known once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => void server.close())
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, open }
}

/** Makes a newer release of the same programs. */
function renameVersion(release: string): void {
  for (const entry of readdirSync(release, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name)
    if (entry.name === 'build') writeFileSync(path, NEWER_VERSION)
    if (!entry.isFile() || !/\.js$|^install$/.test(entry.name)) continue
    const text = readFileSync(path, 'utf8')
    // A string as pattern is taken literally, so the dots in the version match nothing but dots.
    if (text.includes(VERSION)) writeFileSync(path, text.replaceAll(VERSION, NEWER_VERSION))
  }
}
