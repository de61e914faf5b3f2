/*
 * Runs real shells under a test service and breaks things beneath them: the service restarts, the
 * keeper ends, a folder or the shell program disappears, a keeper stays silent. Panes must keep
 * their ids throughout, while their terminals are either found again or replaced. The order of
 * steps matters, as later stages of the first test build on the ids, leases and folders of earlier
 * ones. The last test uses a shell to check pasted images.
 */
import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { installProgram } from '../testing/install-program'
import { STAND_INS } from '../testing/test-environment'
import { screenOf, startTestService } from '../testing/test-service'

test('a restarted service finds its terminals again, and a new keeper gives every pane a new shell', {
  timeout: 20_000,
}, async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const kept = join(service.home, 'kept')
  const vanished = join(service.home, 'vanished')
  for (const folder of [kept, vanished]) mkdirSync(folder)
  const workspace = await client.createWorkspace(kept, 'Test')
  const second = await client.createSessionTab(workspace.id, vanished)
  // Its shell may still be about to prompt, which is noted.
  const heldTerminals = async () => (await service.keeper()).held.map(({ note, ...terminal }) => terminal)
  const terminals = await heldTerminals()
  // The name must come back from what the service has stored, so it is changed before the state is
  // compared.
  await client.renameSessionTab(second.id, 'named')
  const before = await client.getSnapshot()

  await service.restart()
  const next = await service.connect('a')
  await vi.waitFor(async () => expect((await next.getSnapshot()).workspaces).toEqual(before.workspaces))
  // The keeper has outlived the service, so the very same terminals are held and no shell was
  // started anew.
  expect(await heldTerminals()).toEqual(terminals)
  const lease = await next.acquireControl(second.id, false)

  const firstTab = workspace.sessionTabs[0]!
  const paneId = firstTab.panes[0]!.id
  const { epoch } = await next.acquireControl(firstTab.id, false)
  // The shell prints the escape sequence that sets a window title, and the tab takes its name from
  // it.
  await next.sendInput(paneId, epoch, Buffer.from("printf '\\033]0;busy\\007'\n"))
  const firstName = async () => (await next.getSnapshot()).workspaces[0]?.sessionTabs[0]?.name
  await vi.waitFor(async () => expect(await firstName()).toBe('busy'), 5000)

  const type = (text: string) => next.sendInput(paneId, epoch, Buffer.from(text))
  await type('true\n')
  // Noted so that the clock can be set back to this moment after the keeper has ended.
  const typedAt = performance.now()
  // Gone before the keeper ends, so the second pane's new shell has no folder to start in.
  rmSync(vanished, { recursive: true })
  await (await service.keeper()).terminate()
  expect(await next.subscribeTerminal(paneId)).toMatchObject({ paneId })
  await vi.waitFor(() =>
    expect(next.events).toContainEqual(expect.objectContaining({ reason: 'RESYNC_REQUIRED' })),
  )
  // Whoever types on does so for the program that has ended.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(typedAt)
  await expect(type('true\n')).rejects.toMatchObject({ name: 'ENTITY_NOT_FOUND' })
  // Five seconds after the last keys, the same line is accepted for the new shell.
  clock.mockReturnValue(typedAt + 5000)
  await type('true\n')
  clock.mockRestore()
  expect(await next.listNotifications()).toMatchObject([{ title: '2 terminals have ended unexpectedly' }])
  const restored = await next.getSnapshot()
  // The title went with the old program. The pane in the missing folder stays, with the reason,
  // but the keeper holds just the other one.
  expect(restored.workspaces[0]?.sessionTabs.map(tab => tab.panes[0])).toMatchObject([
    { id: paneId, title: '', restorationIssue: '', cwd: kept },
    { id: second.panes[0]!.id, restorationIssue: `No such file or directory: ${vanished}` },
  ])
  expect((await service.keeper()).held).toMatchObject([{ paneId, folder: kept }])
  await expect(next.sendInput(second.panes[0]!.id, lease.epoch, Buffer.from('x'))).rejects.toMatchObject({
    name: 'ENTITY_NOT_FOUND',
  })
  // Its drive may come late.
  mkdirSync(vanished)
  await vi.waitFor(async () => expect(await screenOf(service, second.panes[0]!.id)).not.toBe(''))
  // A question about it may have taken the beginning of the line.
  await expect(next.sendInput(second.panes[0]!.id, lease.epoch, Buffer.from('x'))).rejects.toMatchObject({
    name: 'ENTITY_NOT_FOUND',
  })

  installProgram(service.home, 'shell', '')
  const shellPath = join(service.home, 'tools/shell')
  await next.replaceServiceSettings({ ...(await next.getServiceSettings()), shellPath })
  // The settings were accepted while this shell existed; now a shell must start although the one
  // they name is gone.
  rmSync(shellPath)
  await service.restart(async () => (await service.keeper()).terminate())
  // After a start of the machine, its user logs in to the desktop only now.
  const units = join(service.home, '.config/systemd/user')
  mkdirSync(units, { recursive: true })
  writeFileSync(join(units, 'quilfen-service.service'), '')
  const manager = "#!/bin/sh\necho 'DISPLAY=:7'\n"
  writeFileSync(join(service.home, STAND_INS, 'systemctl'), manager, { mode: 0o755 })
  const early = await service.connect('a')
  const { epoch: earlyEpoch } = await early.acquireControl(firstTab.id, false)
  await early.sendInput(paneId, earlyEpoch, Buffer.from('echo "typed early on $DISPLAY"\n'))
  await vi.waitFor(async () => expect(await screenOf(service, paneId)).toContain('typed early on :7'))
})

test('clients hear of terminals whose keeper has started too late for them', {
  timeout: 20_000,
}, async () => {
  const service = await startTestService()
  const { panes } = await (await service.connect('a')).createTemporaryTab()
  const paneId = panes[0]!.id
  const silent = createServer()
  const lines: Socket[] = []
  // Kept because closing a server leaves its open connections alone; each must be destroyed as
  // well.
  silent.on('connection', line => void lines.push(line))
  await service.restart(async () => {
    await (await service.keeper()).terminate()
    // Accepts connections on the keeper's socket and never answers, so the request below runs into
    // its time limit.
    silent.listen(service.paths.keeperSocket)
  })
  const client = await service.connect('a')
  await expect(client.subscribeTerminal(paneId)).rejects.toMatchObject({ name: 'TIMED_OUT' })
  silent.close()
  for (const line of lines) line.destroy()
  await vi.waitFor(() =>
    expect(client.events).toContainEqual(expect.objectContaining({ reason: 'RESYNC_REQUIRED' })),
  )
  expect(await client.subscribeTerminal(paneId)).toMatchObject({ paneId })
})

test('an image of any size is pasted as the path of its file, and a long one comes in parts', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const tab = await client.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  const { epoch } = await client.acquireControl(tab.id, false)
  for (const size of [1000, 1_000_000]) {
    const image = randomBytes(size)
    const copied = join(service.home, `${size}`)
    // The shell copies the pasted file, so equal bytes prove that both the path and the stored
    // image are right.
    await client.sendInput(paneId, epoch, Buffer.from('cp '))
    await client.pasteClipboardImage(paneId, epoch, 'png', image)
    await client.sendInput(paneId, epoch, Buffer.from(`${copied}\n`))
    await vi.waitFor(() => expect(image.equals(readFileSync(copied))).toBe(true))
  }
})
