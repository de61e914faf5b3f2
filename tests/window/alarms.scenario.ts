/*
 * Follows alarms from the service to the window and to a desktop notification service that the
 * test plays itself on a private bus. That service records each notice and can click it, hang or
 * go away. All tests share the app, the window and the list of notices, so the second counts from
 * where the first stopped, and the last one may break the desktop because nothing needs it
 * afterwards.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { connectClient } from '../../src/infrastructure/testing/connect-client'
import {
  agentOf,
  openPane,
  report,
  writeReplayedAgent,
} from '../../src/service/agents/testing/replayed-agent'
import { servicePaths } from '../../src/service/service-paths'
import { writeTree } from '../../src/service/testing/files'
import { testEnvironment } from '../../src/service/testing/test-environment'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { serveNotifications } from '../driver/notification-service'
import { type PrivateBus, startPrivateBus } from '../driver/private-bus'
import { launchApp } from '../launch-app'

/**
 * A random id that no open pane has, so whatever leads here finds its pane closed.
 */
const pane = { kind: 'pane', workspaceId: '', sessionTabId: '', paneId: crypto.randomUUID() }
/**
 * One entry stands for two more, which makes 3 + 2 = 5 in the summary. The last body is 1990 list
 * marks in a row, each of which Markdown would read as a list inside the one before. The others
 * carry a tag, a link and an image that must not come to life.
 */
const entries = ['Built', 'Deployed', 'Tested'].map((title, index) => ({
  id: title,
  source: ['cli', 'workflow:Nightly', 'pane:1'][index],
  title,
  body:
    index === 2
      ? `${'- '.repeat(1990)}a`
      : '**In** <img src=x> [3 s](https://example.test) ![a chart](https://example.test/chart.png)',
  createdAt: new Date(Date.now() - index * 60_000).toISOString(),
  seen: false,
  merged: index === 1 ? 2 : 0,
  target: pane,
}))

let bus: PrivateBus
let desktop: Awaited<ReturnType<typeof serveNotifications>>
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  // The bus comes first: the notification service joins it, and the app is told of it through its
  // environment.
  bus = await startPrivateBus()
  desktop = await serveNotifications(bus)
  app = await launchApp({
    variables: bus.environment,
    // Written before the start, so that the app meets these entries as missed ones.
    prepare: home => writeTree(servicePaths(home).state, { 'notifications.json': JSON.stringify(entries) }),
  })
  window = await connectedWindow(app)
})
afterAll(() => {
  desktop.stop()
  return bus.stop()
})

const titles = () => desktop.notices.map(({ title }) => title)
const showAlarm = (window: DrivenWindow, delivery: string) =>
  window.evaluate(
    `quilfen.showAlarm({ title: 'Test', body: '', category: 'test', sound: false, delivery: '${delivery}' })`,
  )

test('what was missed is summed up once, and what comes is listed and announced', async () => {
  const post = (...words: string[]) =>
    execFileSync(join(app.home, '.local/bin/quilfen'), ['notify', ...words], {
      env: testEnvironment(app.home),
    })

  await window.hover('.notification-toast strong', '5 Quillfen notifications')
  await window.waitFor('.notification-toast .markdown', 'Deployed (+2)')
  // A reload must not bring the summary back, though the unread dot is still there until the
  // history is opened.
  await window.reload()
  await window.waitFor('.notification-history-button .notification-unread-dot')
  await window.click('.notification-history-button')
  await window.waitForGone('.notification-history-button .notification-unread-dot')
  expect(await window.evaluate('document.querySelector(".notification-toast")')).toBe(null)
  // Opening the history clears the dot on its button, while an entry keeps its own.
  await window.waitFor('.notification-entry .notification-unread-dot')
  await window.click('.notification-entry-row', 'Workflow · Nightly · +2 more')
  await window.waitFor('.notification-entry .markdown', 'a chart')
  await window.waitFor('.notification-entry button:disabled', 'Pane closed')
  // The image is left as its description and the link as plain text, so a notification can neither
  // load nor open anything.
  expect(await window.evaluate('document.querySelector(".markdown :is(a, img)")')).toBe(null)
  expect(await window.unnamedControls()).toEqual([])
  // Drawn, it would be thousands of lists in one another.
  await window.click('.notification-entry-row', 'Tested')
  await window.waitFor('.notification-entry .markdown', '- - -')
  await window.press('Escape')
  await window.waitForGone('.notification-history')

  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // Whatever reaches this terminal ends up in the file. The shell creates it before cat reads, so
  // its existence means that typing can begin.
  await window.type('cat > words.txt\n')
  await expect.poll(() => existsSync(join(app.home, 'words.txt'))).toBe(true)
  await window.minimise()
  post('Backed up', 'All  *three* disks')
  // The double space is folded into one, while the asterisks stay as they were sent.
  await expect
    .poll(() => desktop.notices)
    .toMatchObject([{ title: 'Backed up', body: 'Quillfen\nAll *three* disks' }])
  await window.waitFor('.notification-history-button .notification-unread-dot')
  desktop.busy = app.process
  await window.evaluate(
    `quilfen.showAlarm(${JSON.stringify({ title: 'Gone', body: '', category: 'notification', sound: false, delivery: 'always', target: pane })})`,
  )
  desktop.busy = undefined
  await window.waitUntil('document.visibilityState === "visible"')
  await window.waitFor('.system-toast', 'This pane is no longer open')
  // What is typed for it reaches no other terminal.
  await window.type('words\n')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('end\n')
  // Only "end" may arrive. Had the earlier "words" slipped through to this terminal, it would
  // stand in front.
  await expect.poll(() => readFileSync(join(app.home, 'words.txt'), 'utf8')).toBe('end\n')

  // The five missed ones were summed up in the window alone and raised no desktop notice.
  expect(titles()).toEqual(['Backed up', 'Gone'])
})

test('an agent raises one alarm for two windows, and a click leads to it', async () => {
  // Notices of the first test are still in the list, so every index below is counted from here.
  const earlier = desktop.notices.length
  const client = await connectClient(servicePaths(app.home).socket, 'another computer')
  // The name is 120 characters long, which lets the notice show where it is cut.
  const workspace = await client.createWorkspace(app.home, `<${'w'.repeat(119)}`)
  const { paneId, type } = await openPane(client, workspace.id, app.home)
  const program = writeReplayedAgent(app.home, 'claude')
  await type(`${program.path}\n`)
  const agent = await program.started
  const windows = [window]
  // Waits until all windows show the state, so no step overtakes a slower window. The list is read
  // at each call, and the second window is included once it has been added.
  const become = async (state: string, shown: string) => {
    agent.say(report(`state=${state}:app=claude-code`))
    for (const each of windows) await each.waitFor(`.agent-status-indicator.${shown}`)
  }
  const lookAway = async () => {
    for (const each of windows) await each.minimise()
  }

  await become('working', 'working')
  await become('done', 'completed-unread')
  // No alarm shows while the window is in use.
  await window.waitFor('.agent-news', 'Agent Done: Claude Code')
  // Started again on the same home, the program exits and the window opens in the app that is
  // already running.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  windows.push((await app.windows(2))[1]!)
  await windows[1]!.waitFor('.agent-status-indicator.completed-unread')
  await window.minimise()
  // The asking window is minimised, but the other is in front, and that is enough to hold the
  // alarm back.
  expect(await showAlarm(window, 'background-only')).toMatchObject({ reason: 'suppressed-foreground' })
  await lookAway()
  // Clears the state left from above, so that each turn below starts from an agent that has been
  // seen.
  await client.markAgentSeen(paneId)
  for (const each of windows) {
    await each.waitFor('.agent-status-indicator.idle')
    // Counts the calls in each window. The focus event fires while a mark is under way, so a
    // window that answered it with another mark would raise the total.
    await each.evaluate(`{
      const { markAgentSeen } = quilfen
      Object.assign(globalThis, { marks: 0, chimes: 0 })
      quilfen.markAgentSeen = paneId => {
        marks++
        dispatchEvent(new FocusEvent('focus'))
        return markAgentSeen(paneId)
      }
      quilfen.onChimeRequested(() => chimes++)
    }`)
  }

  for (const turn of [0, 1, 2]) {
    await become('working', 'working')
    await become('done', 'completed-unread')
    // Both windows see the agent finish, yet the list may grow by only one.
    await expect.poll(() => desktop.notices.length).toBe(earlier + turn + 1)
    // Raising the alarm must not count as having looked; the click does that.
    expect((await agentOf(client, paneId))?.state).toBe('COMPLETED_UNREAD')
    desktop.click(earlier + turn)
    for (const each of windows) await each.waitFor('.agent-status-indicator.idle')
    // True in the window that has the keyboard, and there only if it is in the agent's pane.
    // Either window may be the one.
    const typing = `document.hasFocus() && !!document.activeElement.closest('[data-workbench-leaf-id="${paneId}"]')`
    await expect.poll(() => Promise.all(windows.map(each => each.evaluate(typing)))).toContain(true)
    // Out of sight again, since the next turn would otherwise raise no alarm.
    await lookAway()
  }
  await client.renameWorkspace(workspace.id, 'Shop')
  // An escape sequence that sets the terminal's title. The tab takes it over, while the notice
  // further down names the folder.
  agent.say('\x1b]0;✦  Working… (shop)\x07')
  // Either window may have raised an alarm, and is led by its click.
  const names = () =>
    Promise.all(
      windows.map(each => each.evaluate(`document.querySelector('.view-tab.is-active')?.textContent`)),
    )
  await expect.poll(names).toContainEqual(expect.stringContaining('Working…'))
  await become('blocked:kind=permission', 'needs-action')
  await expect
    .poll(() => titles().slice(earlier))
    .toEqual(['Agent Done', 'Agent Done', 'Agent Done', 'Agent needs attention'])
  // The name is cut to 100 characters: "<", 98 times "w" and the ellipsis. The "<" is escaped
  // after the cut, as a notice body may be read as markup.
  expect(desktop.notices[earlier]).toMatchObject({
    body: `&lt;${'w'.repeat(98)}…\nClaude Code`,
    isClosed: true,
  })
  expect(desktop.notices.at(-1)).toMatchObject({ body: `Shop · ${basename(app.home)}\nClaude Code` })
  const total = async (name: string) =>
    (await window.evaluate<number>(name)) + (await windows[1]!.evaluate<number>(name))
  // One mark for each of the three clicks, whichever window made it.
  expect(await total('marks')).toBe(3)
  // One chime for each of the four alarms, not one per window; it may arrive after the notice,
  // hence the polling.
  await expect.poll(() => total('chimes')).toBe(4)
})

test('a desktop that is stuck or has no notification service says so', async () => {
  expect(await window.evaluate('quilfen.requestNotificationPermission()')).toBe('granted')
  // A service that is there but does not answer is reported as a failure, with a message. Only
  // when it has left the bus do the permission and the reason change, so the order of the two
  // cases matters.
  desktop.isStuck = true
  expect(await showAlarm(window, 'always')).toMatchObject({
    reason: 'failed',
    message: expect.stringContaining('did not confirm'),
  })
  desktop.stop()
  await expect.poll(() => window.evaluate('quilfen.requestNotificationPermission()')).toBe('denied')
  expect(await showAlarm(window, 'always')).toMatchObject({ reason: 'unsupported' })
})
