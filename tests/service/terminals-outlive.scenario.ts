/*
 * Checks what happens to terminals when the programs around them are updated, killed or
 * terminated. Each scenario installs a service, types into real shells through a connected client,
 * and compares the processes of its home folder before and after. The keeper holds the programs,
 * so an update of the service must leave them alone, while a killed keeper must be replaced with
 * new shells. Most outcomes come a little later than the call that causes them and are therefore
 * polled.
 */
import { mkdirSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { servicePaths } from '../../src/service/service-paths'
import { STAND_INS } from '../../src/service/testing/test-environment'
import { processesWith, type RunningProcess } from '../driver/processes'
import { pretendAccount } from '../remote/pretend-account'
import { installService, textOf } from './installed-service'

/**
 * Derived from what installService returns, so it follows the client without a declaration of its
 * own.
 */
type Client = Awaited<ReturnType<Awaited<ReturnType<typeof installService>>['connect']>>

const SOON = { timeout: 10_000, interval: 50 }

test('an update leaves every program running, and typing goes on', async () => {
  const service = await installService()
  const before = await service.connect('a')
  const sleeping = await openTerminal(before)
  // The 500 lines push the typed command out of view, so that it can later be found only by
  // scrolling back. The sleep keeps a program running across the update.
  await sleeping.type('seq 1 500; sleep 1000\n')
  const editing = await openTerminal(before)
  await editing.type('vim -u NONE notes\niunfinished')
  await editing.shows('unfinished')
  const programs = () => processesIn(service.home).filter(({ command }) => /^(sleep|vim)/.test(command))
  // Gives the list only once both programs are there. It is compared later with process numbers,
  // so a restarted program would not pass as the same one.
  const running = await vi.waitFor(() => {
    expect(programs().length).toBe(2)
    return programs()
  }, SOON)

  const { build } = await service.probe()
  await service.installOtherBuild()
  expect((await service.probe()).build).not.toBe(build)
  const after = await service.connect('a')
  expect(programs()).toEqual(running)
  const sleepingAgain = await openTerminal(after, sleeping.tabId)
  // Far more lines than the terminal can hold, so this goes back to the oldest one kept, from
  // before the update.
  expect(textOf(await after.scrollTerminal(sleepingAgain.paneId, -2_147_483_647))).toContain('seq 1 500')
  const editingAgain = await openTerminal(after, editing.tabId)
  await editingAgain.type(' business')
  await editingAgain.shows('unfinished business')

  // The keeper of the former build makes way as soon as it holds nothing.
  const [former] = keepersIn(service.home)
  for (const { tabId } of [sleeping, editing]) {
    const tab = (await after.getSnapshot()).temporaryTabs.find(({ id }) => id === tabId)!
    // Closing takes two steps: the first tells how many programs would end and gives a token, and
    // the second needs that token and the same layout version.
    const { runningProcessCount, token } = await after.prepareCloseSessionTab(tabId, tab.layoutVersion)
    expect(runningProcessCount).toBe(1)
    await after.closeSessionTab(tabId, tab.layoutVersion, token)
  }
  await vi.waitFor(() => expect(programs()).toEqual([]), SOON)
  await vi.waitFor(() => expect(keepersIn(service.home)).not.toContain(former), SOON)
  // With the former keeper gone, a new terminal shows that its successor can start shells.
  const fresh = await openTerminal(after)
  await fresh.type('echo $((6*7))\n')
  await fresh.shows('42')
})

test('after the keeper was killed, every pane has a new shell in its folder', async () => {
  const service = await installService()
  const client = await service.connect('a')
  const terminal = await openTerminal(client)
  await terminal.type('mkdir there; cd there\n')
  const folder = () => client.getSnapshot().then(({ temporaryTabs }) => temporaryTabs[0]!.panes[0]!.cwd)
  await vi.waitFor(async () => expect(await folder()).toBe(`${service.home}/there`), SOON)

  // On a full disk a file that is written anew would be lost, and no shell could start.
  const shellFile = join(servicePaths(service.home).run, 'init-files/start.bash')
  // Kept to be compared at the end: an unchanged time proves that the new shell started from the
  // file that was there already.
  const { mtimeMs } = statSync(shellFile)
  for (const pid of keepersIn(service.home)) process.kill(pid, 'SIGKILL')
  // The event tells the client that its earlier stream no longer holds, so it has to subscribe
  // again before reading on.
  await vi.waitFor(
    () => expect(client.events).toContainEqual(expect.objectContaining({ reason: 'RESYNC_REQUIRED' })),
    SOON,
  )
  const { outputSequence } = await client.subscribeTerminal(terminal.paneId)
  // The new shell continues the count of the old one. Starting again from zero would make its
  // output look older than what the client has.
  expect(BigInt(outputSequence)).toBeGreaterThan(terminal.firstSequence)
  // What is typed on without a pause is meant for the program that has ended.
  await sleep(2000)
  // The typed line holds only 6*7, so a 42 on the screen can come only from a shell that has run
  // it.
  await terminal.type('pwd; echo $((6*7))\n')
  await terminal.shows(`${service.home}/there\n42`)
  expect(statSync(shellFile).mtimeMs).toBe(mtimeMs)
})

test('terminating ends every process', async () => {
  const service = await installService()
  const terminal = await openTerminal(await service.connect('a'))
  await terminal.type('sleep 1000 & vim -u NONE\n')
  // At least five processes must be seen first, or the empty list at the end would prove little.
  await vi.waitFor(() => expect(processesIn(service.home).length).toBeGreaterThan(4), SOON)
  await service.terminate()
  expect(processesIn(service.home)).toEqual([])
})

test('where systemd cannot get our units, the service runs without it', async () => {
  // No SSH server answers there, so the service of this account announces itself to nobody.
  const variables: Record<string, string> = { SSH_CONNECTION: '127.0.0.1 1 127.0.0.1 1' }
  const service = await installService(
    home => {
      // Filled in while the home is prepared, which is early enough because installService copies
      // the variables only afterwards.
      Object.assign(variables, pretendAccount(home, 'tester', home))
      mkdirSync(join(home, STAND_INS))
      for (const name of ['systemctl', 'loginctl']) {
        // A script without commands ends with 0, so both programs seem to succeed and do nothing.
        writeFileSync(join(home, STAND_INS, name), '#!/bin/sh\n', { mode: 0o755 })
      }
      // As good as a folder that belongs to root.
      mkdirSync(join(home, '.config'))
      // The link leads to a folder that does not exist, so no unit can be written beneath it.
      symlinkSync('/nowhere', join(home, '.config/systemd'))
    },
    undefined,
    variables,
  )
  // A tab can be had only from a service that runs, so this call is the proof.
  await (await service.connect('a')).createTemporaryTab()
})

/** A new temporary tab, or one that exists, with control over it. */
async function openTerminal(client: Client, tabId?: string) {
  const tab = tabId
    ? (await client.getSnapshot()).temporaryTabs.find(({ id }) => id === tabId)!
    : await client.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  // Control comes before typing: the epoch it yields goes along with all input that this terminal
  // sends.
  const { epoch } = await client.acquireControl(tab.id, true)
  const { outputSequence } = await client.subscribeTerminal(paneId)
  return {
    tabId: tab.id,
    paneId,
    firstSequence: BigInt(outputSequence),
    type: (text: string) => client.sendInput(paneId, epoch, Buffer.from(text)),
    // Each try subscribes anew and reads the whole visible grid. Lines are joined by line breaks,
    // so a text that the terminal wraps is not found in one piece.
    shows: (text: string) =>
      vi.waitFor(async () => expect(textOf(await client.subscribeTerminal(paneId))).toContain(text), SOON),
  }
}

/** All that runs with this home folder. */
function processesIn(home: string): RunningProcess[] {
  return processesWith(`HOME=${home}`)
}

/**
 * Gives numbers alone, so that one keeper can be looked for among those of a later moment.
 */
function keepersIn(home: string): number[] {
  return processesIn(home)
    .filter(({ command }) => command.includes('run-keeper.js'))
    .map(({ pid }) => pid)
}
