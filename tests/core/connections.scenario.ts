/*
 * Tests how app windows and the local background service live together: installing it, sharing a
 * pane between windows, surviving the death of the service and ending it for good. Each test
 * launches its own app and talks to the service through calls evaluated in a window. Processes are
 * inspected from outside to confirm what the windows report.
 */
import { readlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { ConnectedMachine } from '../../src/domain/machines/connecting'
import type { SessionTab } from '../../src/domain/workspaces/snapshot'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { chromiumProcesses, processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'

/** Shows the pane, and keeps all text that its frames bring. */
function show(window: DrivenWindow, paneId: string): Promise<unknown> {
  // The listener comes before the subscription so that the first frames are not missed. Row
  // patches are stored as JSON, so a search finds text only where it stands unbroken within them.
  return window.evaluate(`{
    globalThis.printed = ''
    quilfen.onServiceEvent(event => {
      if (event.kind === 'terminalFrame') printed += JSON.stringify(event.rowPatches)
    })
    quilfen.subscribeTerminal(${JSON.stringify(paneId)})
  }`)
}

test('two windows install one service and share a pane', async () => {
  const variables = { XDG_CONFIG_HOME: '~/.config', TMPDIR: '/gone' }
  const app = await launchApp({ variables, startedIn: tmpdir() })
  const first = await app.mainWindow()
  // Only true counts as consent to install. Any other value, such as "yes", gets the answer that
  // an update is required, and no version is present yet.
  expect(await first.evaluate('quilfen.connectLocal("yes")')).toMatchObject({
    updateRequired: true,
    currentVersion: null,
  })
  // A second launch with the same home exits by itself, and its window appears in the app already
  // running.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const [, second] = await app.windows(2)
  // Both windows ask at the same moment, and equal answers show that they reached one service.
  const connected = await Promise.all(
    [first, second!].map(window => window.evaluate<object>('quilfen.connectLocal(true)')),
  )
  expect(connected[0]).toEqual(connected[1])

  for (const window of [first, second!]) await window.evaluate('quilfen.showMachine("local")')
  const tab = await first.evaluate<SessionTab>('quilfen.createTemporaryTab()')
  const paneId = tab.panes[0]!.id
  await show(first, paneId)
  await show(second!, paneId)
  await first.pressCloseButton()
  // Input must carry the epoch that acquiring control returns. The shell computes 6*7, so
  // "42-lines" can come only from its output and not from the echo of the typed command. The first
  // window is being closed meanwhile, which must not cut off the second.
  await second!.evaluate(`(async () => {
    const { epoch } = await quilfen.acquireControl('${tab.id}', false)
    await quilfen.sendInput('${paneId}', epoch, new TextEncoder().encode('echo $((6*7))-lines\\n'))
  })()`)
  await second!.waitUntil('printed.includes("42-lines")')
  await expect.poll(() => app.windows()).toHaveLength(1)
  // The folder in which it was started can be on a drive to be removed.
  const folders = chromiumProcesses(app.home).map(({ pid }) => readlinkSync(`/proc/${pid}/cwd`))
  expect(folders).not.toContain(tmpdir())
})

test('a service that has died comes back with its terminals, until it is told to end', async () => {
  // The login shell ignores the hang-up signal and sleeps, so its terminal does not go away when
  // merely asked to.
  const app = await launchApp({
    prepare: home => writeFileSync(join(home, '.bash_profile'), 'trap "" HUP; sleep 99'),
  })
  const window = await app.mainWindow()
  await window.evaluate('quilfen.connectLocal(true).then(() => quilfen.showMachine("local"))')
  const tab = await window.evaluate<SessionTab>('quilfen.createTemporaryTab()')
  await window.evaluate(`quilfen.onServiceEvent(({ kind, reason }) => {
    if (kind === 'disconnected') globalThis.lost = reason
  })`)

  await expect(window.evaluate(`quilfen.prepareClosePane(crypto.randomUUID(), 1)`)).rejects.toThrow(
    'ENTITY_NOT_FOUND: The entity was not found.',
  )

  // SIGKILL leaves the service no chance to tidy up. The other installed programs are spared, and
  // the terminals are expected to outlive it.
  for (const pid of servicePids(app, 'quilfen-service.js')) process.kill(pid, 'SIGKILL')
  await window.waitUntil('globalThis.lost')
  await expect(window.evaluate('quilfen.getSnapshot()')).rejects.toThrow(
    'No Machine is connected for this window.',
  )
  // No consent is passed this time, as the service is already installed. The pane must return with
  // its old id.
  const { snapshot } = await window.evaluate<ConnectedMachine>('quilfen.connectLocal()')
  await window.evaluate('quilfen.showMachine("local")')
  expect(snapshot.temporaryTabs[0]?.panes[0]?.id).toBe(tab.panes[0]!.id)

  // Ending takes its time with a program that ignores the hang-up, and meanwhile the page wants to connect again.
  await window.evaluate(
    `quilfen.onServiceEvent(() => setInterval(() => quilfen.connectLocal(true).catch(() => {}), 500))`,
  )
  // The promise is discarded, because the app quits and the page may be gone before it settles.
  await window.evaluate('void quilfen.terminateLocalBackendAndQuit()')
  expect(await app.exited).toBe(0)
  expect(servicePids(app)).toEqual([])
})

/** The processes of the installed programs, or of one of them. */
function servicePids({ home }: DrivenApp, program = ''): number[] {
  // Matching on the home folder keeps the processes of other apps out, which matters because the
  // result is also used for killing.
  return processesWith(`HOME=${home}`)
    .filter(({ command }) => command.includes('/.local/lib/quilfen-service/') && command.includes(program))
    .map(({ pid }) => pid)
}
