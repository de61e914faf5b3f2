/*
 * Drives one app window against one SSH host and checks where every typed letter ends up while the
 * link, the service, the app or the chosen machine changes. The tests run in order and lean on
 * each other: the first starts vim on the host, and the next ones add words to the same line, so
 * the screen tells what arrived and what was dropped. Faults are made through `host`, by setting
 * its line silent, down or slow and by cutting connections. Saved profiles, overrides and
 * credentials are read and changed directly in the app's data folder, beside the running app.
 * Later tests replace vim's host setup, then a document, then the login itself.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { answerOnceTyped } from '../driver/answer-once-typed'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { endProcesses, processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from './ssh-host'
import { dataFolderIn, makeRemoteArtifacts, savedMachinesIn, withServers } from './with-servers'

/**
 * Shared by all tests. Whoever sets its line to "silent", "down" or a long round trip must set it
 * back, or the next test starts on a broken link.
 */
let host: SSHHost
let bus: PrivateBus
let app: DrivenApp
/**
 * Assigned anew after the app is started again, since the former window ended with its process.
 */
let window: DrivenWindow
let saved: ReturnType<typeof savedMachinesIn>

// The order matters: the app needs the environment of a bus whose keyring runs, the saved machines
// lie under the home of the launched app, and the login has to be in place before the first test
// chooses the machine.
beforeAll(async () => {
  host = await startSSHHost()
  bus = await startPrivateBus()
  await bus.startKeyring()
  app = await launchApp(withServers([host], { variables: bus.environment }))
  saved = savedMachinesIn(app.home)
  await logInByStoredKey()
  ;[window] = await Promise.all([connectedWindow(app), makeRemoteArtifacts()])
})
afterAll(() => Promise.all([host.stop(), bus.stop()]))

/**
 * Turns the machine's login into a private key held in the keychain. The key is saved first, so
 * that the profile never names a credential that is not there yet.
 */
async function logInByStoredKey(): Promise<void> {
  // The credentials are saved from the test process, which therefore has to be on the same private
  // bus as the app.
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', bus.environment.DBUS_SESSION_BUS_ADDRESS)
  const credentialId = randomUUID()
  await saved.credentials.save(credentialId, readFileSync(host.keyFile, 'utf8'))
  saved.profiles.save({ ...profile(), credentialKind: 'keychain-key', credentialId })
  saved.overrides.remove(profile().connectionId)
}

/**
 * Reads the store again at each call, so it shows what the app has written meanwhile. It counts on
 * a saved profile, which is why the last test keeps a copy before it removes the only one.
 */
const profile = () => saved.profiles.list()[0]!
/**
 * Compared as a whole list before and after a disturbance: a vim that had been started anew would
 * not equal the former entry.
 */
const editors = () => host.processes().filter(({ command }) => command.startsWith('vim'))
/**
 * The pattern has no space after "ssh", so it takes in ssh-agent as well as ssh. An empty list
 * means that neither is left.
 */
const sshProcesses = () => processesWith(`HOME=${app.home}`).filter(({ command }) => command.includes('/ssh'))
/**
 * An empty folder means that no login has left anything here.
 */
const leases = () => readdirSync(join(dataFolderIn(app.home), 'ssh-trust'))
const screen = () =>
  window.evaluate(`quilfen.getSnapshot()
    .then(({ temporaryTabs }) => quilfen.subscribeTerminal(temporaryTabs[0].panes.at(-1).id))
    .then(({ grid }) => JSON.stringify(grid))`)

async function choose(machine: string): Promise<void> {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-row', machine)
}

/**
 * Both waits are needed: the dot tells that the named machine is connected, the second that
 * nothing blocks the page any more.
 */
async function untilShown(machine: string): Promise<void> {
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', machine)
  await window.waitForGone('.connection-block')
}

test('one consent leads from a bare account to a shell there', async () => {
  await choose('Server 1')
  await window.waitFor('dialog', 'Install Quillfen service')
  // Before the consent nothing has been put into the account, and no trust file is held while the
  // question stands.
  expect(readdirSync(host.home)).toEqual(['.profile'])
  expect(leases()).toEqual([])
  // Changes the profile while the question is open. The check below finds this name next to the
  // newly learned operating system, so connecting must not write back a copy of the profile it
  // read earlier.
  saved.profiles.save({ ...profile(), displayName: 'Renamed meanwhile' })

  await window.click('button', 'Install service')
  await window.waitFor('[role=progressbar]')
  // Joins the running attempt, and so ends with the installation.
  await window.evaluate(`quilfen.connectRemote('${profile().connectionId}')`)
  await untilShown('Server 1')
  expect(profile()).toMatchObject({
    displayName: 'Renamed meanwhile',
    operatingSystem: 'linux',
    updatedAtUnixMs: '1',
  })
  // The later tests find the machine by this name.
  saved.profiles.save({ ...profile(), displayName: 'Server 1' })

  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // With "-u NONE" vim reads no configuration of its user, so the keys below have their plain
  // meaning.
  await window.enter('vim -u NONE notes')
  await window.press('Enter')
  // Keys sent before vim runs would go to the shell.
  await expect.poll(editors).toHaveLength(1)
  // The "i" puts vim into insert mode, so the text starts with "before". The quote in the pattern
  // is the one that opens a JSON string, which rules out a line that begins with "ibefore".
  await window.enter('ibefore')
  await expect.poll(screen).toMatch(/"before/)
})

/** Types on until the machine is there. The page does it, for on a busy computer keys from outside come with pauses. */
const TYPING_IN_VAIN = `new Promise(resolve => {
  const typing = setInterval(() => {
    const isThere = document.querySelector('.terminal-native-input') && !document.querySelector('.connection-block')
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'x', bubbles: true }))
    document.execCommand('insertText', false, 'x')
    if (!isThere) return
    clearInterval(typing)
    resolve()
  }, 100)
})`

/**
 * Adds a word to vim's line once the machine is back and the terminal has the focus. The texts
 * begin with a space, so that the line can later be compared as a row of words.
 */
async function typeOn(text: string): Promise<void> {
  await untilShown('Server 1')
  await window.waitFor('.terminal-native-input:focus')
  await window.type(text)
  await expect.poll(screen).toContain(text)
}

test('vim goes on through a cut link, a silent link and the end of the service, and nothing is uploaded again', async () => {
  // Both are taken before the first break, to be compared after the last one.
  const [editor, uploaded] = [editors(), host.receivedBytes]
  // Nor does it get what its user goes on typing into a search.
  await window.press('Meta+KeyF')
  await window.waitFor('.terminal-search input:focus')
  await window.type('bef')
  // Only the page is told that it is offline; the SSH line stays up. No "online" event follows
  // here, and the window has to come back without it.
  await window.evaluate(`dispatchEvent(new Event('offline'))`)
  await window.waitFor('.connection-card', 'The network is offline.')
  await window.type('lost')
  await untilShown('Server 1')
  await window.waitFor('.terminal-search input:focus')
  // "bef" before the break and "ore" after it make "before" in the search field. Had "lost" been
  // kept, the value would be "beflostore".
  await window.type('ore')
  expect(await window.evaluate(`document.querySelector('.terminal-search input').value`)).toBe('before')
  await window.press('Escape')
  await typeOn(' offline')

  // The line takes the last word no further than to its break, which comes in the middle of a letter.
  host.line.state = 'silent'
  await window.type(' las')
  await window.typeAround('t', async () => {
    // The line goes down before the connection is cut. Otherwise the next attempt could succeed at
    // once, and the card that names the port would not show.
    host.line.state = 'down'
    host.cut()
    await window.waitFor('.connection-card', `No SSH server answers at port ${host.port} of 127.0.0.1.`)
  })
  host.line.state = 'up'
  await typeOn(' cut')

  // Nobody sees the line break in that very moment, whether they are typing or begin to. What follows a press or a stroke
  // is meant for what that would have led to.
  const leaveAtBreak = (text: string, leave: string) =>
    window.evaluate(`new Promise(resolve => {
      const press = (key, stroke) =>
        document.activeElement.dispatchEvent(new KeyboardEvent('keydown', { key, ...stroke, bubbles: true, cancelable: true }))
      new MutationObserver((_, observer) => {
        if (!document.querySelector('.connection-card')) return
        observer.disconnect()
        for (const key of '${text}') press(key)
        ${leave}
        resolve(press('x'))
      }).observe(document.body, { childList: true, subtree: true })
      setTimeout(() => dispatchEvent(new Event('offline')), 1000)
    })`)
  // The letters of " on" come at the very moment the card appears and must reach vim. The shortcut
  // then leads elsewhere, so the "x" after it must not.
  await leaveAtBreak(' on', `press('.', { code: 'Period', metaKey: true, altKey: true })`)
  await window.evaluate(`dispatchEvent(new Event('online'))`)
  await typeOn(' and')
  // The same with a press of the pointer on the canvas in place of the shortcut: " on" arrives,
  // "x" does not.
  await leaveAtBreak(
    ' on',
    `for (const type of ['pointerdown', 'pointerup'])
      document.querySelector('.canvas').dispatchEvent(new PointerEvent(type, { bubbles: true }))`,
  )

  // Silent before the page hears that it is online, so that the new attempt finds a line without
  // an answer.
  host.line.state = 'silent'
  await window.evaluate(`dispatchEvent(new Event('online'))`)
  await window.waitFor('.connection-card', 'Server 1 is offline')
  // Of what is begun after a rest, vim does not get the end either.
  await sleep(LOOKS_UP_AFTER_MS)
  await window.click('.rail-nav-item', 'New terminal')
  await window.type('vain')
  // Not awaited here, for the line has to come up while the page is still typing. The promise ends
  // once the terminal shows and nothing blocks it.
  const typing = window.evaluate(TYPING_IN_VAIN)
  host.line.state = 'up'
  await typing
  await typeOn(' silent')

  // The next service does not know what the former one had taken of the word.
  host.line.roundTripMs = 300
  await window.type(' half')
  // With 300 ms for a round trip, " half" is still on its way when the service ends. Only the
  // service's own processes are ended; vim has to live on without it.
  await endProcesses(() =>
    host.processes().filter(({ command }) => command.includes('quilfen-service.js run')),
  )
  host.line.roundTripMs = 0
  await typeOn(' ended')

  // Each word stands once and in order. Missing are "lost", "vain" and each "x", which were typed
  // where vim must not get them.
  expect(await screen()).toContain('before offline last cut on and on silent half ended')
  expect(editors()).toEqual(editor)
  // Coming back costs some traffic, so the limit is not zero: less than 1,000,000 bytes may have
  // reached the host since the count was taken.
  expect(host.receivedBytes - uploaded).toBeLessThan(1e6)
})

test('vim goes on through a quit, and nothing is asked or uploaded again', async () => {
  const [editor, uploaded] = [editors(), host.receivedBytes]
  app.process.kill('SIGTERM')
  await app.exited
  // A quit in good order leaves no trust file and no ssh process, while vim runs on at the host.
  expect(leases()).toEqual([])
  await expect.poll(sshProcesses).toEqual([])
  await app.start()
  window = await app.mainWindow()
  // Nothing is clicked on the way, so a question after the start would keep this from being
  // reached.
  await typeOn(' quit')

  expect(await screen()).toContain('ended quit')
  expect(editors()).toEqual(editor)
  expect(host.receivedBytes - uploaded).toBeLessThan(1e6)
})

test('vim gets no end of what is begun before the first terminal shows', async () => {
  // The first letters come before the page turns to its machine.
  await window.runFirst(`Object.defineProperty(globalThis, 'quilfen', {
    configurable: true,
    set: value => {
      Object.defineProperty(globalThis, 'quilfen', { value, writable: true })
      const { getLanguageOnboarding } = value
      value.getLanguageOnboarding = () => new Promise(end => setTimeout(end, 300)).then(getLanguageOnboarding)
    }
  })`)
  // Runs with the page that the reload brings, so the typing begins before any terminal exists.
  // The 300 ms added above lengthen that time.
  await window.runFirst(TYPING_IN_VAIN)
  await window.reload()
  await typeOn(' start')
  // "quit" and "start" are neighbours, so no "x" got between them.
  expect(await screen()).toContain('quit start')
})

test('what is typed right after the choice of a machine is typed there', async () => {
  await choose('This Mac')
  await untilShown('This Mac')
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // An earlier choice that gets no answer holds nothing back.
  await window.evaluate(`{
    const { connectRemote } = quilfen
    quilfen.connectRemote = () => {
      quilfen.connectRemote = connectRemote
      return new Promise(() => {})
    }
  }`)
  // This choice uses up the replaced call, which never answers and has put the real one back. The
  // shortcut below makes the next choice, and that one can connect.
  await choose('Server 1')
  await window.setClipboardText(' and pasted')
  // Keeps the connection under way while the word is typed and the clipboard pasted; both have to
  // wait and arrive in that order.
  host.line.roundTripMs = 300
  await window.press('Meta+Alt+Comma')
  await window.type(' chosen')
  await window.press('Meta+KeyV')
  await untilShown('Server 1')
  await expect.poll(screen).toContain('start chosen and pasted')

  // So does a terminal open there that is asked for right after it.
  await window.press('Meta+Alt+Comma')
  await untilShown('This Mac')
  await window.press('Meta+Alt+Comma')
  await window.press('Control+Shift+KeyT')
  await window.type('touch chosen\n')
  // The file appears in the host's home, so the command ran in a shell there and not on this
  // computer.
  await expect.poll(() => existsSync(join(host.home, 'chosen'))).toBe(true)
  // After this the words go to vim again, whose line continues with " there".
  await window.press('Meta+KeyW')
  await window.type(' there')
  await expect.poll(screen).toContain('start chosen and pasted there')

  // But not once its user goes on where they are.
  for (const goOn of [() => sleep(LOOKS_UP_AFTER_MS), () => window.click('.terminal-pane')]) {
    await window.press('Meta+Alt+Comma')
    await untilShown('This Mac')
    host.line.roundTripMs = 0
    await answerOnceTyped(window, 'connectRemote')
    await window.press('Meta+Alt+Comma')
    await window.press('Meta+KeyW')
    await window.type(' nowhere')
    await goOn()
    await window.type('here!')
    await expect.poll(screen).toContain('here!')
    // Going on here does not take back the choice of the machine; it only keeps the later keys on
    // this side.
    await untilShown('Server 1')
  }
  await window.type(' still')
  // "still" follows "there" directly, so neither " nowhere" nor "here!" reached vim in either
  // round.
  await expect.poll(screen).toContain('there still')
})

test('a server that was set up anew is back after one question', async () => {
  // Kept from before the host is emptied, to show at the end that another service answers.
  const { serviceId } = profile()
  host.line.state = 'silent'
  await window.type('lost')
  await window.press('Meta+KeyD')
  await window.press('Meta+Shift+KeyT')
  await window.type('remote')
  await choose('This Mac')
  await untilShown('This Mac')
  // Nothing here waits for the server.
  await window.press('Meta+KeyD')
  await window.type('local')
  await expect.poll(screen).toContain('local')
  host.cut()
  // Nor does the terminal in front get what was typed for the one that did not open.
  await window.waitFor('.system-toast', 'Could not create temporary terminal')
  await window.type(' only')
  await expect.poll(screen).toContain('local only')
  await window.waitFor('.system-toast', 'The window shows another machine now, so this was not done.')
  host.line.state = 'up'
  // All processes end first, vim among them, and then the home is emptied down to ".profile". That
  // is the state in which the first test found the account.
  await endProcesses(() => host.processes())
  for (const name of readdirSync(host.home)) {
    if (name !== '.profile') rmSync(join(host.home, name), { recursive: true })
  }

  await choose('Server 1')
  await window.waitFor('button', 'Install service')
  // The connection after those that check, upload and install.
  host.dropped = [6]
  await window.click('button', 'Install service')
  await window.waitFor('[role=progressbar]')
  // Joins the running attempt and waits for its end. The failure is expected, so it is swallowed
  // here and checked in the dialog.
  await window.evaluate(`quilfen.connectRemote('${profile().connectionId}').catch(() => {})`)
  await window.waitFor('dialog', 'Could not connect to Server 1')
  // What is typed for it reaches no other machine, however late it is begun.
  await sleep(2 * LOOKS_UP_AFTER_MS)
  await window.type('nowhere')
  await window.click('dialog button', 'OK')
  await window.type(' again')
  // "again" follows "only" directly: what was typed under the dialog did not reach the local
  // terminal.
  await expect.poll(screen).toContain('local only again')
  await choose('Server 1')
  // No second question is answered on the way, as the service was installed before the connection
  // was dropped.
  await untilShown('Server 1')
  expect(profile().serviceId).not.toBe(serviceId)
})

test('a document takes what is typed on when its machine is lost, also when its user then turns to another one', async () => {
  const notes = join(host.home, 'notes')
  writeFileSync(notes, '')
  await window.evaluate(`quilfen.createWorkspace('${host.home}', 'Home')`)
  await window.click('.workspace-row', 'Home')
  await window.click('.file-row', 'notes')
  await window.click('.view-tab.is-preview', 'notes')
  await window.waitFor('.cm-content:focus')
  // Waits for the card, so that what follows surely happens without the machine.
  const loseMachine = async () => {
    host.line.state = 'down'
    host.cut()
    await window.waitFor('.connection-card')
  }
  await loseMachine()
  await window.type('typed on')
  await choose('This Mac')
  await untilShown('This Mac')
  host.line.state = 'up'
  await choose('Server 1')
  await untilShown('Server 1')
  await window.click('.workspace-row', 'Home')
  await window.click('.view-tab', 'notes')
  // The text was typed while the machine was away and is still in the document after a visit to
  // another machine, though nothing has saved it.
  await window.waitFor('.cm-content:focus', 'typed on')

  await loseMachine()
  await window.press('Control+KeyS')
  // The save was asked for while the line was down. It is not asked for again, so the file can
  // fill only if the request is kept until the machine is back.
  host.line.state = 'up'
  await expect.poll(() => readFileSync(notes, 'utf8')).toBe('typed on')
})

test('a refused login shows as that, and another service under the same name is refused', async () => {
  const keys = readFileSync(`${host.keyFile}.pub`)
  // With an empty public key the host accepts the login no longer. The cut forces a new login, and
  // the key is put back once the refusal has shown.
  writeFileSync(`${host.keyFile}.pub`, '')
  host.cut()
  await window.waitFor('.connection-card', 'Permission denied')
  writeFileSync(`${host.keyFile}.pub`, keys)

  await choose('This Mac')
  await untilShown('This Mac')
  // Any value other than the service's own id will do here; the connection id is one at hand.
  saved.profiles.save({ ...profile(), serviceId: profile().connectionId })
  await window.press('Meta+Alt+Period')
  await window.waitFor('dialog', 'The remote service identity does not match the saved profile.')
  await window.click('dialog button', 'OK')
  await untilShown('This Mac')
})

test('neither a server that is forgotten while it connects nor a killed core leaves an ssh or a key behind', async () => {
  const { connectionId } = profile()
  // Copied while the profile still exists. It also replaces the mismatched service id that the
  // former test saved.
  const known = { ...profile(), serviceId: '' }
  saved.profiles.save(known)
  host.line.roundTripMs = 20
  // One more than the number of accepted logins, which does no harm, as it is only compared with
  // itself.
  const logins = () => host.log().split('Accepted').length
  const before = logins()
  // Left running, with its error turned into a value, so that the profile can be removed in the
  // middle of it.
  const attempt = window.evaluate(`quilfen.connectRemote('${connectionId}').catch(error => error.message)`)
  // Asks every 5 ms, to catch the time between the accepted login and the end of the attempt.
  await expect.poll(logins, { interval: 5 }).toBeGreaterThan(before)
  saved.profiles.remove(connectionId)
  saved.overrides.remove(connectionId)

  expect(await attempt).toBe('Connection profile was not found.')
  expect([saved.profiles.list(), saved.overrides.get(connectionId), leases()]).toEqual([[], undefined, []])
  await expect.poll(sshProcesses).toEqual([])

  saved.profiles.save(known)
  await window.evaluate(`quilfen.connectRemote('${connectionId}')`)
  // Makes sure that there is an agent to leave behind; without it the last check would pass for
  // nothing.
  expect(sshProcesses()).toContainEqual(
    expect.objectContaining({ command: expect.stringContaining('ssh-agent -D') }),
  )
  app.kill()
  await expect.poll(sshProcesses).toEqual([])
})
