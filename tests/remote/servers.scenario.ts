/*
 * Takes servers through the form, the switcher and the menu of a real window: adding, editing,
 * correcting, losing and forgetting them. One saved profile runs through all the tests, first
 * pointing at `near` and then, once edited, at `far`, so they depend on their order. What the
 * window shows is checked against the files in the app's data folder, the commands of running ssh
 * processes and the files in each home.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { chromiumProcesses, processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from './ssh-host'
import { dataFolderIn, savedMachinesIn, withServers } from './with-servers'

let near: SSHHost
/** Only another host knows it by the name "intranet.test". */
let far: SSHHost
let bus: PrivateBus
let app: DrivenApp
/**
 * Replaced whenever the app is started again.
 */
let window: DrivenWindow
let saved: ReturnType<typeof savedMachinesIn>

// The app starts without any server, as the first test adds one by hand. The service is installed
// on both hosts beforehand, so that no question about it comes up in these tests.
beforeAll(async () => {
  ;[near, far, bus] = await Promise.all([startSSHHost(), startSSHHost(), startPrivateBus()])
  await bus.startKeyring()
  app = await launchApp(withServers([], { variables: bus.environment }))
  saved = savedMachinesIn(app.home)
  for (const host of [near, far]) host.installService()
  window = await connectedWindow(app)
})
afterAll(() => Promise.all([near.stop(), far.stop(), bus.stop()]))

const profile = () => saved.profiles.list()[0]!
/**
 * Throws ENOENT while the file does not exist, which the first test uses to show that nothing was
 * stored.
 */
const stored = (name: string) => readFileSync(join(dataFolderIn(app.home), name), 'utf8')
const secretIds = () => Object.keys(JSON.parse(stored('credentials.enc.json')).credentials)
/**
 * The space after "ssh" leaves out ssh-agent, so that the list holds the connections alone.
 */
const sshCommands = () =>
  processesWith(`HOME=${app.home}`)
    .map(({ command }) => command)
    .filter(command => command.includes('/ssh '))
const serviceIdShown = () => window.evaluate('quilfen.getSnapshot().then(({ serviceId }) => serviceId)')

/**
 * Replaces what a field holds, whatever it was: the old text is selected, then typed over.
 * Entering an empty text would leave the selection in place, so that case deletes it.
 */
async function fill(fields: Record<string, string | number>): Promise<void> {
  for (const [name, text] of Object.entries(fields)) {
    await window.click(`.server-form [name=${name}]`)
    await window.press('Control+KeyA')
    await (text === '' ? window.press('Backspace') : window.enter(String(text)))
  }
}

/**
 * Compares the shown key with the host's real fingerprint, then waits for the focus to return to
 * the button, so that it does not move while the next field is filled.
 */
async function scan(host: SSHHost): Promise<void> {
  await window.click('.server-form .button', 'Scan')
  await window.waitFor('.app-select-trigger', `ED25519 · ${host.fingerprint}`)
  await window.waitFor('.server-form .button:focus', 'Scan again')
}

async function save(): Promise<void> {
  await window.click('.primary-button', 'Save')
  await window.waitForGone('.server-form')
}

async function fromMenu(item: string): Promise<void> {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-menu-button')
  await window.click('.machine-menu .row', item)
}

const untilConnected = (name: string) =>
  window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', name)

test('a server is added with its password, and a save that fails leaves nothing behind', async () => {
  await window.click('.server-switcher-trigger')
  await window.click('.add-server-row')
  await window.waitFor('[name=name]:focus')
  await fill({ name: 'Build box', host: '127.0.0.1', port: near.port, username: near.user })
  await scan(near)
  await window.click('.server-credential button')
  await window.click('[role=option]', 'Password')
  await window.waitFor('.server-sync:has(:disabled)', 'signed helper unavailable')
  await fill({ secret: near.password, port: 'abc' })
  await window.click('.primary-button', 'Save')
  await window.waitFor('.modal-error', 'Connection port is invalid.')
  // The port is refused before anything is written, so neither file exists yet.
  expect(() => stored('credentials.enc.json')).toThrow('ENOENT')
  expect(() => stored('connection-overrides.json')).toThrow('ENOENT')
  expect(await window.unnamedControls()).toEqual([])

  // The profile is refused after the secret and the override have been stored.
  const profilesFile = join(dataFolderIn(app.home), 'connections.json')
  // Spoils the profile store, so that the last of the three writes fails.
  writeFileSync(profilesFile, '{}')
  await fill({ port: near.port })
  await window.click('.primary-button', 'Save')
  await window.waitFor('.modal-error', 'Connection profile store is invalid.')
  // Both files exist now but hold no entries: the secret and the override were taken back.
  expect([secretIds(), JSON.parse(stored('connection-overrides.json')).overrides]).toEqual([[], []])
  // A valid empty store again. The form is still open with its fields, so the same save now goes
  // through.
  writeFileSync(profilesFile, '{"version":2,"profiles":[],"tombstones":{}}')
  await save()
})

test('the switcher leads to a shell there, and a restart there again, where nobody has to wait for it', async () => {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-menu-button')
  await window.waitFor('.machine-menu')
  await window.press('Escape')
  await window.waitForGone('.machine-menu')
  // The row is clicked without opening the switcher again, so Escape must have closed the menu
  // alone.
  await window.click('.machine-row', 'Build box')
  await untilConnected('Build box')
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  await window.enter('echo here > ~/proof')
  await window.press('Enter')
  await expect.poll(() => readFileSync(join(near.home, 'proof'), 'utf8')).toBe('here\n')

  // At three seconds for a round trip the restarted app is still connecting when the switcher is
  // opened and closed. The line is fast again only after that.
  near.line.roundTripMs = 3000
  window = await app.restart()
  await window.click('.server-switcher-trigger')
  await window.press('Escape')
  near.line.roundTripMs = 0
  await untilConnected('Build box')
})

test('an edit leads to another host behind a jump host, and a later one past that', async () => {
  const sshFolder = join(app.home, 'account/.ssh')
  // Both files go to the account folder, from which ssh reads in these tests. They let it
  // recognise the jump host and log in there by key, while the password in the form is meant for
  // the far host.
  writeFileSync(join(sshFolder, 'known_hosts'), near.knownHostsLine)
  writeFileSync(join(sshFolder, 'config'), `IdentityFile ${near.keyFile}`)
  const before = profile()

  await fromMenu('Server Settings')
  const proxyJump = `${near.user}@127.0.0.1:${near.port}`
  await fill({ name: 'Far box', host: 'intranet.test', port: far.port, proxyJump, secret: far.password })
  await scan(far)
  await save()
  await expect.poll(sshCommands).toContainEqual(expect.stringMatching(/-J .* intranet\.test /))
  await untilConnected('Far box')
  // Another service id tells that the window talks to another host, not just to a profile with a
  // new name.
  expect(await serviceIdShown()).not.toBe(before.serviceId)
  // The new password took the place of the old one under the same id, so no secret is left over.
  expect(secretIds()).toEqual([before.credentialId])

  await fromMenu('Server Settings')
  await fill({ host: 'localhost', proxyJump: '' })
  await save()
  // Exactly one command remains: the connection through the jump host must have ended, not just
  // been joined by the direct one.
  await expect.poll(sshCommands).toEqual([expect.stringContaining(' localhost ')])
  await untilConnected('Far box')
  expect(sshCommands()).toEqual([expect.not.stringContaining(' -J ')])
  expect(await serviceIdShown()).toBe(profile().serviceId)
})

test('a corrected password connects the server that was lost for the wrong one', async () => {
  await fromMenu('Server Settings')
  await fill({ secret: 'wrong' })
  await save()
  // The running connection does not need the password again. The cut forces a login with the wrong
  // one.
  far.cut()
  await window.waitFor('.connection-card', 'Permission denied')
  await fromMenu('Server Settings')
  await fill({ secret: far.password })
  await save()
  await untilConnected('Far box')
})

test('a machine that crashes its page again and again does not keep its user from this computer', async () => {
  // Kills the renderer processes outright, so the page has no chance to react.
  const killPage = () => {
    const pages = chromiumProcesses(app.home).filter(({ command }) => command.includes('--type=renderer'))
    for (const { pid } of pages) process.kill(pid, 'SIGKILL')
  }
  // Watching this machine's agents gives the app a reason of its own to connect, beside the
  // window's choice.
  const monitored = { liveAgentMonitorEnabled: true, liveAgentMonitorMachineIds: [profile().connectionId] }
  await window.evaluate(`quilfen.setAppPreferences(${JSON.stringify(monitored)})`)
  killPage()
  await expect.poll(() => window.isLoaded()).toBe(true)
  await untilConnected('Far box')
  killPage()
  // The page recovers from the first crash; the second ends the app with code 1.
  expect(await app.exited).toBe(1)
  await app.start()
  window = await app.mainWindow()
  await untilConnected('This Mac')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('touch ~/here\n')
  await expect.poll(() => existsSync(join(app.home, 'here'))).toBe(true)
  // After that start nothing connects to the server by itself, though the profile is still there
  // and watching was turned on.
  expect(sshCommands()).toEqual([])
  await window.click('.server-switcher-trigger')
  await window.click('.machine-row', 'Far box')
  await untilConnected('Far box')
})

test('each window keeps its machine through a crash, until the server is forgotten, whose sessions run on', async () => {
  const { connectionId } = profile()
  // A second start with the same home hands its request to the running app and exits, which leaves
  // two windows.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const windows = await app.windows(2)
  const showsFarBox = () =>
    windows[1]!.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', 'Far box')
  await showsFarBox()
  const choose = async (name: string) => {
    await window.click('.server-switcher-trigger')
    await window.click('.machine-row', name)
    await untilConnected(name)
  }
  await choose('This Mac')
  await windows[1]!.crash()
  // Without this wait the next check could be met by the page from before the crash.
  await windows[1]!.waitForGone('.server-switcher-trigger')
  await showsFarBox()
  await choose('Far box')
  await fromMenu('Forget')
  await window.click('dialog .button', 'Cancel')
  // The menu still offers the server after the cancelled question, so only the confirmed one
  // forgets it.
  await fromMenu('Forget')
  await window.waitFor('dialog', 'Forget Far box?')
  await window.click('.primary-button', 'Forget')

  for (const one of windows) {
    await one.waitFor('.connection-card', 'Not connected to Far box')
    // There is nothing left to connect to, so no window may go on trying.
    await one.waitForGone('.connection-card', 'Retrying')
  }
  expect([saved.profiles.list(), secretIds(), saved.overrides.get(connectionId)]).toEqual([[], [], undefined])
  expect(saved.profiles.tombstones()).toHaveProperty(connectionId)
  await expect.poll(sshCommands).toEqual([])
  // Forgetting ends the connections on this side only; the processes on the host stay.
  expect(far.processes()).not.toEqual([])
  await window.click('.connection-card button')
  await untilConnected('This Mac')
})
