/*
 * Drives the main window and the separate monitor panel of one running application, and checks
 * what the panel shows of agents on the local machine and on an SSH host. The agents are replayed
 * programs started in real panes, and the state that a test lets them say travels through the
 * service of their machine to the window and the panel. The host, the bus, the notification
 * service, the application and its window are shared by the whole file and built up in that order.
 * The single test is one long story, in which a step relies on the machine, terminal and settings
 * that the steps before it have left in front.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { connectClient } from '../../src/infrastructure/testing/connect-client'
import { openPane, report, writeReplayedAgent } from '../../src/service/agents/testing/replayed-agent'
import { servicePaths } from '../../src/service/service-paths'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { serveNotifications } from '../driver/notification-service'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'
import { type SSHHost, startSSHHost } from './ssh-host'
import { withServers } from './with-servers'

let host: SSHHost
let bus: PrivateBus
let desktop: Awaited<ReturnType<typeof serveNotifications>>
let app: DrivenApp
let window: DrivenWindow

// The service has to be on the host before the application connects to it, and the bus has to run
// before anything can answer for notifications on it. The application gets the environment of that
// bus, so its notices reach `desktop` and not the real session.
beforeAll(async () => {
  host = await startSSHHost()
  host.installService()
  bus = await startPrivateBus()
  desktop = await serveNotifications(bus)
  app = await launchApp(withServers([host], { variables: bus.environment }))
  window = await connectedWindow(app)
})
// The notification service is stopped first because it works on the bus, which ends in the next
// step.
afterAll(() => {
  desktop.stop()
  return Promise.all([host.stop(), bus.stop()])
})

/**
 * Works for both machines because each has a home folder that can be reached from here, and its
 * socket is derived from that folder. A client of its own creates the workspace and the pane, so
 * the window under test learns of the agent only through the service.
 */
async function startAgent(home: string, name: string) {
  const client = await connectClient(servicePaths(home).socket, 'another computer')
  const workspace = await client.createWorkspace(home, `Work of ${name}`)
  const { paneId, type } = await openPane(client, workspace.id, home)
  const program = writeReplayedAgent(home, name)
  // The account of a host has no Node.js in its path.
  await type(`${process.execPath} ${program.path}\n`)
  // The promise gives the object that can speak for the agent, so `say` cannot be called before
  // the program runs in the pane.
  const agent = await program.started
  return { client, paneId, say: (state: string) => agent.say(report(`state=${state}`)) }
}

const isFocused = () => window.evaluate<boolean>('document.hasFocus()')
/**
 * Makes one string for each machine, in page order, from its headings and agent rows. The label of
 * the status indicator is appended without a space, so a row "Untitled" with the label "Working"
 * becomes "UntitledWorking".
 */
const monitored = (panel: DrivenWindow) =>
  panel.evaluate<string[]>(`Array.from(document.querySelectorAll('.monitor-machine'), machine =>
    [...machine.querySelectorAll('h2, h3, .monitor-agent, .monitor-no-agents')]
      .map(row => row.innerText.trim() + (row.querySelector('.agent-status-indicator')?.ariaLabel ?? ''))
      .join(' | '))`)

test('the monitor lists the agents of a shown and of another machine, and a click leads to them', async () => {
  const here = await startAgent(app.home, 'claude')
  const there = await startAgent(host.home, 'codex')
  await window.click('[aria-label="Live Agent Monitor"]')
  await window.waitFor('.live-monitor-activation-notice')
  const panel = await app.panel()
  // Opening the panel must leave the keyboard with the main window, or the user's typing would go
  // astray.
  await expect.poll(isFocused).toBe(true)
  here.say('working')
  await panel.waitFor('.monitor-agent .working')

  await window.click('button[aria-label="Open agent management"]')
  await window.click('.dialog-tabs button', 'Live Activity')
  // The second machine is chosen in the settings before its agent reports, so the "done" that
  // follows can be awaited in the panel.
  await window.click('.live-activity-machines label', 'Server 1')
  there.say('done')
  await panel.waitFor('.monitor-agent .completed-unread')
  expect(await monitored(panel)).toEqual([
    'This Mac | Work of claude | UntitledWorking',
    'Server 1 | Work of codex | UntitledCompleted',
  ])

  // The panel takes its height from its layout: 89 pixels for the counts and 322 for the two
  // machines with one agent each. Another row or a change of spacing changes these numbers.
  await window.click('.app-select-trigger', 'Live activity')
  await window.click('[role=option]', 'Summary counts')
  await panel.waitFor('.monitor-summary', 'Working 1')
  await panel.waitFor('.monitor-summary', 'Done 1')
  await panel.waitUntil('innerHeight === 89')
  await window.click('.app-select-trigger', 'Summary counts')
  await window.click('[role=option]', 'Live activity')
  await window.press('Escape')
  // While the panel grows, its rows move.
  await panel.waitUntil('innerHeight === 322')

  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // A local terminal is left in front with `cat` reading from it, so whatever is typed there ends
  // up in this file. The shell creates the file when it starts the command, and that is why its
  // existence shows that `cat` is about to listen.
  const other = join(app.home, 'other.txt')
  await window.type('cat > other.txt\n')
  await expect.poll(() => existsSync(other)).toBe(true)
  // The click has to do three things: switch the window to the other machine, bring the agent's
  // pane into view and mark its row as the active one.
  await panel.click('.monitor-agent:has(.completed-unread)')
  await window.waitFor('.server-switcher-trigger:has(.connection-dot.connected)', 'Server 1')
  await window.waitFor(`[data-workbench-leaf-id="${there.paneId}"]`)
  await panel.waitFor('.monitor-agent.is-active')

  // The listener is set before the agent reports, as a chime that came earlier would be missed.
  // `void` keeps its return value from becoming the result of the evaluation.
  await window.evaluate('void quilfen.onChimeRequested(() => { globalThis.hasChimed = true })')
  here.say('done')
  // Then the application knows the notice, and a click on it.
  await window.waitUntil('globalThis.hasChimed')
  // Arrays match only at equal length, so this also shows that the earlier "done" of the agent on
  // the other machine has left no notice here.
  expect(desktop.notices).toMatchObject([
    { title: 'Agent Done', body: 'This Mac · Work of claude\nClaude Code' },
  ])
  // What is typed on is not meant for the terminal that was in front there last.
  await window.evaluate(`{
    const { getAgentSettings } = quilfen
    const typed = new Promise(resolve => addEventListener('keyup', ({ key }) => key === 'Enter' && resolve(), true))
    quilfen.getAgentSettings = () => {
      globalThis.isTurning = true
      return typed.then(getAgentSettings)
    }
  }`)
  // The window asks for the agent settings on its way to the agent, and the replaced function
  // holds that answer back until Enter is released. So the words are surely typed while the window
  // is still turning from one machine to the other.
  desktop.click(0)
  await window.waitUntil('globalThis.isTurning')
  await window.type('words\n')
  await window.waitFor(`[data-workbench-leaf-id="${here.paneId}"]`)
  // Had the words reached the terminal with `cat`, the Enter after them would have written them to
  // the file.
  expect(readFileSync(other, 'utf8')).toBe('')

  // What the window tells of its machine stands, though the core watches the machine as well.
  await panel.waitFor('.monitor-agent.is-active .agent-kind-icon.kind-claude')
  // Collects each pair of connection state and active mark that the panel is told from now on.
  // Being a set, it stays at one entry as long as nothing contradicts the first, however many
  // updates arrive.
  await panel.evaluate(`{
    globalThis.shown = new Set()
    agentMonitor.onStateChanged(({ machines: [{ connectionState, agents: [agent] }] }) =>
      shown.add(connectionState + ' ' + agent.active))
  }`)
  // Each state is awaited in the panel before the next is said, so none can be skipped. "blocked"
  // appears under another name, as the mark `needs-action`.
  for (const [state, mark] of [
    ['working', 'working'],
    ['blocked', 'needs-action'],
    ['working', 'working'],
  ]) {
    here.say(state!)
    await panel.waitFor(`.monitor-agent.is-active .${mark}`)
  }
  // A single "connected false" in between, even one too short to be seen, would add a second entry
  // and fail here.
  expect(await panel.evaluate('[...shown]')).toEqual(['connected true'])

  // The two windows have separate rights: the main window may not read the monitor's state, and
  // the panel may neither publish it nor ask the service.
  await expect(window.evaluate('pageShell.ask("agent-monitor:get-state")')).rejects.toThrow(
    'This operation is restricted to the Agent Monitor window.',
  )
  await expect(panel.evaluate('pageShell.ask("agent-monitor:publish", {})')).rejects.toThrow(
    'Agent monitor updates require a main application window.',
  )
  await expect(panel.evaluate('pageShell.ask("service:get-snapshot")')).rejects.toThrow(
    'not meant for this window',
  )

  // A machine can claim any number of agents. Only those in sight are moved.
  await window.evaluate(`{
    const id = crypto.randomUUID()
    const target = { workspaceId: id, sessionTabId: id, paneId: id }
    const agent = { kind: 'claude', title: '', workspaceName: '', state: 'WORKING', active: false, target }
    const agents = Array.from({ length: 300 }, (_, index) => ({ ...agent, id: 'agent' + index }))
    const machine = { machineId: 'local', machineName: 'This Mac', connectionState: 'connected' }
    void quilfen.publishAgentMonitorState({ ...machine, theme: 'dark', agents })
  }`)
  // All 300 rows exist in the page, so the low count of animations below cannot come from rows
  // that were left out.
  await panel.waitUntil('document.querySelectorAll(".monitor-agent .working").length === 300')
  expect(await panel.evaluate('document.getAnimations().length')).toBeLessThan(150)

  // Turning the monitor off in the panel must also clear the switch in the main window.
  await panel.click('[aria-label="Turn off Live Agent Monitor"]')
  await window.waitFor('[aria-label="Live Agent Monitor"]:not(:checked)')
})
