/*
 * Makes a folder stop answering by having strace hold back the system calls that name it, then
 * checks that work beside that folder goes on. The silenced process is the service, the keeper of
 * the terminals or the process that runs these tests, depending on whose waiting is in question.
 * Folders, workspaces and links are set up while the folder still answers; requests that touch it
 * are started without being awaited where others must overtake them. The silence ends with the
 * test, or earlier where a test calls the function that silencing returns.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { servicePaths } from '../../src/service/service-paths'
import { isInReach, listFolder } from '../../src/shell/dialogs/path-listing'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { installService, textOf } from '../service/installed-service'
import { terminalWindow } from '../terminals/terminal-window'

test('a drive that does not answer concerns only what lies on it', async ({ skip }) => {
  // Where strace is not installed, the status is null, which also differs from 0 and skips the
  // test.
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const { home, connect } = await installService()
  const client = await connect('a')
  const [silent, fine] = ['silent', 'fine'].map(name => join(home, name)) as [string, string]
  for (const folder of [silent, fine]) {
    mkdirSync(folder)
    writeFileSync(join(folder, 'file'), 'text')
  }
  const workspace = await client.createWorkspace(silent, 'Silent')
  // With more than there are threads.
  const others = Array.from({ length: 16 }, (_, index) => join(home, `other-${index}`))
  for (const other of others) mkdirSync(other)
  await silence(serviceIn(home)!.pid, silent, ...others)

  // Kept as a promise, so that it is still open while the requests below are answered.
  const available = client.getWorkspaceDirectory(workspace.id)
  // These 26 requests fail while nobody awaits them yet. Settling them together keeps a refusal
  // from counting as an unhandled rejection.
  const refused = Promise.allSettled([
    ...Array.from({ length: 6 }, () => client.createSessionTab(workspace.id, silent)),
    ...Array.from({ length: 20 }, () => client.listDirectory(silent)),
  ])
  // The home folder answers, but one of its entries is the silent folder. It has to be listed as a
  // folder all the same.
  const around = Promise.all(Array.from({ length: 20 }, () => client.listDirectory(home)))
  const { content } = await client.openFile(join(fine, 'file'))
  expect(String(content)).toBe('text')
  for (const { entries } of await around) {
    expect(entries).toContainEqual(expect.objectContaining({ path: silent, isDirectory: true }))
  }
  await client.createFile(join(fine, 'new'))
  await client.createWorkspace(fine, 'Fine')
  // All of that was there before the first look at the drive was given up.
  expect(await Promise.race([available, 'still waiting'])).toBe('still waiting')
  // A drive that gives no answer is not reported as missing.
  expect(await available).toMatchObject({ available: true })
  // A request that had succeeded would carry no reason, and so fail this match too.
  for (const answer of await refused) expect(answer).toMatchObject({ reason: { name: 'TIMED_OUT' } })
  await client.getServiceSettings()

  // The service has to end on a plain SIGTERM, even with calls to the silent folder still held
  // back.
  process.kill(serviceIn(home)!.pid)
  await expect.poll(() => serviceIn(home)).toBe(undefined)
})

test('a terminal whose drive answers late after a start waits for it', async ({ skip }) => {
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const { home, connect, terminate, installAgain } = await installService()
  const drive = join(home, 'drive')
  mkdirSync(drive)
  const { sessionTabs } = await (await connect('a')).createWorkspace(drive, 'On the drive')
  const [tab] = sessionTabs
  const paneId = tab!.panes[0]!.id
  await terminate()
  await installAgain()
  // The drive falls silent before a client connects, so the shell of the restored pane cannot have
  // started in it yet.
  const answerAgain = await silence(serviceIn(home)!.pid, drive)
  // Shells start for the first client.
  const client = await connect('a')
  await expect(client.subscribeTerminal(paneId)).rejects.toThrow()
  const [workspace] = (await client.getSnapshot()).workspaces
  // Waiting for the drive must not be recorded as a failed restoration.
  expect(workspace!.sessionTabs[0]!.panes[0]).toMatchObject({ id: paneId, restorationIssue: '' })
  const { epoch } = await client.acquireControl(tab!.id, false)
  const isRefused = () =>
    expect(client.sendInput(paneId, epoch, Buffer.from('x'))).rejects.toMatchObject({
      name: 'ENTITY_NOT_FOUND',
    })
  await isRefused()
  await answerAgain()
  // Each try sends input again, so it is checked until the event arrives that input is refused
  // throughout the wait.
  await vi.waitFor(async () => {
    // The rest of a command would run as one of its own.
    await isRefused()
    expect(client.events).toContainEqual(expect.objectContaining({ reason: 'RESYNC_REQUIRED' }))
  })
  expect(await client.subscribeTerminal(paneId)).toMatchObject({ paneId })
  // Control was acquired before the shell ran. Input sent with that epoch stays refused even now
  // that the terminal can be subscribed to.
  await isRefused()
})

test('a terminal says that it waits for its drive, until that answers', async ({ skip }) => {
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const app = await launchApp()
  const window = await terminalWindow(app)
  const drive = join(app.home, 'drive')
  await window.type(`mkdir ${drive}; cd ${drive}\n`)
  // The drive may fall silent only after the service knows that the shell is in it.
  await window.waitUntil(
    `quilfen.getSnapshot().then(({ temporaryTabs: [{ panes: [{ cwd }] }] }) => cwd === '${drive}')`,
  )
  const answerAgain = await silence(serviceIn(app.home)!.pid, drive)
  // With its keeper gone, the terminal has to be started anew, in a folder that no longer answers.
  process.kill(keeperIn(app.home)!.pid)
  await window.waitFor('.pane-awaited')
  await answerAgain()
  await window.waitForGone('.pane-awaited')
})

test('a terminal that starts on a drive that does not answer holds up no other one', async ({ skip }) => {
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const { home, connect } = await installService()
  const client = await connect('a')
  const { id, sessionTabs } = await client.createWorkspace(home, 'Home')
  const [tab] = sessionTabs
  const paneId = tab!.panes[0]!.id
  const { epoch } = await client.acquireControl(tab!.id, false)
  const drive = join(home, 'drive')
  mkdirSync(drive)
  // Here the keeper is silenced and not the service, so the wait arises where shells are started.
  await silence(keeperIn(home)!.pid, drive, join(servicePaths(home).run, 'init-files/start.bash'))
  await client.createSessionTab(id, drive)
  // The typed line itself does not contain 42, so finding it shows that the shell has run the
  // command.
  await client.sendInput(paneId, epoch, Buffer.from('echo $((6*7))\n'))
  await vi.waitFor(async () => expect(textOf(await client.subscribeTerminal(paneId))).toContain('\n42'), 5000)
})

test('a search and the figures of the machine leave out a drive that does not answer', async ({ skip }) => {
  const { home, connect } = await installService()
  const drive = join(home, 'drive')
  mkdirSync(drive)
  // A tmpfs needs no device behind the source name it is given.
  const mount = spawnSync('mount', ['-t', 'tmpfs', '/dev/stick', drive])
  skip(mount.status !== 0, 'Only root on Linux can mount a drive.')
  onTestFinished(() => void spawnSync('umount', ['-l', drive]))
  writeFileSync(join(home, 'notes'), '')
  symlinkSync(drive, join(home, 'notes on the drive'))
  const client = await connect('a')
  const disksListed = async () => (await client.getSystemDetails()).disks.map(({ mountPoint }) => mountPoint)
  // Seen once before the silence, so that its absence afterwards means something.
  expect(await disksListed()).toContain(drive)
  await silence(serviceIn(home)!.pid, drive)
  // More often than there are threads.
  const lists = await Promise.all(Array.from({ length: 20 }, disksListed))
  expect(lists.flat()).not.toContain(drive)
  // On a busy computer, each may have left it out as well.
  await expect.poll(disksListed).toContain('/')
  const { entries, unreadablePaths } = await client.searchFiles(home, 'notes', false)
  // The link is found by its own name, although what it points to does not answer.
  expect(entries.map(({ name }) => name)).toEqual(['notes', 'notes on the drive'])
  expect(unreadablePaths).toEqual([drive])
})

test('a drive that does not answer holds up nobody when a program is searched in PATH', async ({ skip }) => {
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const drive = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(drive, { recursive: true }))
  const { home, connect } = await installService(undefined, undefined, {
    PATH: `${drive}:${process.env.PATH}`,
  })
  const client = await connect('a')
  spawnSync('git', ['init', home])
  const workspace = await client.createWorkspace(home, 'Home')
  // The drive comes first in PATH, so a search for git meets it before the folder that has the
  // program.
  await silence(serviceIn(home)!.pid, drive)
  const worktrees = client.listGitWorktrees(workspace.id, false)
  // Gives the search time to reach the drive before the service is asked for something else.
  await sleep(1000)
  await client.getServiceSettings()
  await worktrees
  await client.listGitDiffs(workspace.id, home)
})

test('the window lets its user choose beside a drive that does not answer', async ({ skip }) => {
  skip(spawnSync('strace', ['-V']).status !== 0, 'Only strace can silence a folder here.')
  const home = mkdtempSync('/tmp/q-')
  onTestFinished(() => rmSync(home, { recursive: true }))
  const drive = join(home, 'drive')
  mkdirSync(drive)
  symlinkSync(drive, join(home, 'link'))
  // The listing functions are called directly here, so it is this very process that has to be
  // silenced.
  await silence(process.pid, drive)
  // More than there are threads.
  const listings = await Promise.all(Array.from({ length: 6 }, () => listFolder(home)))
  for (const { entries } of listings) {
    // The drive counts as a folder, while the link to it does not, since its target gives no
    // answer.
    expect(entries.filter(({ isFolder }) => isFolder).map(({ name }) => name)).toEqual(['drive'])
  }
  expect(await isInReach(drive)).toBe(false)
})

/**
 * Tells the service of this test from others by its HOME. Gives undefined once it has ended, which
 * the first test polls for.
 */
function serviceIn(home: string) {
  return processesWith(`HOME=${home}`).find(({ command }) => command.includes('quilfen-service.js run'))
}

function keeperIn(home: string) {
  return processesWith(`HOME=${home}`).find(({ command }) => command.includes('run-keeper.js'))
}

/** What the process asks of the folder stays unanswered, as on a network drive that has gone. */
async function silence(pid: number, folder: string, ...others: string[]): Promise<() => Promise<void>> {
  // Lies beside the folder, so that writing it does not touch what is silenced.
  const log = `${folder}.calls`
  const calls = 'statx,openat,newfstatat,chdir,execve'
  // Follows all threads of the process and delays calls that name one of these paths. The delay is
  // in microseconds: 60000000 is a minute, longer than the tests wait for anything.
  const tracer = spawn('strace', [
    ...['-f', '-p', String(pid), '-o', log],
    ...[folder, join(folder, 'git'), ...others].flatMap(path => ['-P', path]),
    ...['-e', `trace=${calls}`, '-e', `inject=${calls}:delay_enter=60000000`],
  ])
  // May run twice, once from the test and once when it finishes; the second run finds the tracer
  // gone. Its death lets the held calls go on, and waiting for the exit makes sure of that.
  const end = async () => {
    if (tracer.exitCode !== null || tracer.signalCode) return
    tracer.kill('SIGKILL')
    await once(tracer, 'exit')
  }
  onTestFinished(end)
  // It says so once it holds all threads.
  await once(tracer.stderr, 'data')
  // An error message would end the wait above as well. The log shows that strace got as far as
  // opening its output.
  expect(existsSync(log)).toBe(true)
  // Until then the process trusts what the folder has answered last.
  await sleep(300)
  return end
}
