/*
 * Drives one application window that flips between this computer and an SSH host while its page
 * keeps sending requests. The page first learns the service id of both machines with switching at
 * rest, then fires requests without waiting for them, each tied to the machine shown at that
 * moment. Once switching has stopped and all requests have settled, it visits both machines again
 * and reads what was stored there. Only the list of misplaced results and the count of successes
 * come back to the test.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { connectedWindow } from '../driver/connected-window'
import { launchApp } from '../launch-app'
import { startSSHHost } from './ssh-host'
import { withServers } from './with-servers'

/**
 * Ends the asking loop and also sets the bar at the end: with 40 requests, at least 21 must
 * succeed.
 */
const REQUESTS = 40

// A rejected request counts as neither wrong nor done, which is the "not at all" of the title.
// Squaring the random number favours the early requests: the first of the four is picked whenever
// the number is below 0.5, so about half the time.
test('whatever the page asks for happens on the machine that it shows, or not at all', async () => {
  const host = await startSSHHost()
  host.installService()
  try {
    const app = await launchApp(withServers([host]))
    const window = await connectedWindow(app)
    // The keys are searched for in the text of the switcher, so they must match the labels there;
    // `withServers` names its first host "Server 1". The values are what listing the empty path
    // must answer.
    const homes = { 'This Mac': app.home, 'Server 1': host.home }
    const folder = join(app.home, 'common')
    // New workspaces get this one path on either machine, so only their label, which begins with
    // the machine's name, tells where they have landed.
    mkdirSync(folder)

    // The page turns to the other machine every 50 ms, and is held up at random.
    const played = await window.evaluate<{ wrong: string[]; done: number }>(`(async () => {
      const [homes, folder] = ${JSON.stringify([homes, folder])}
      const machines = Object.keys(homes)
      const sleep = ms => new Promise(resolve => setTimeout(resolve, ms))
      const trigger = document.querySelector('.server-switcher-trigger')
      const shown = () => machines.find(name => trigger.textContent.includes(name))
      const turnTo = async name => {
        trigger.click()
        await sleep()
        const rows = [...document.querySelectorAll('.machine-row')]
        rows.find(row => row.textContent.includes(name))?.click()
      }
      const show = async name => {
        await turnTo(name)
        while (shown() !== name || !trigger.querySelector('.connected')) await sleep(20)
      }
      const ids = {}
      for (const name of machines) {
        await show(name)
        ids[name] = (await quilfen.getSnapshot()).serviceId
      }

      const wrong = []
      let done = 0
      const requests = [
        async name => (await quilfen.listDirectory('')).path === homes[name],
        async name => (await quilfen.getSnapshot()).serviceId === ids[name],
        async name => !!(await quilfen.createWorkspace(folder, name + ' ' + done)),
        async name => {
          const settings = await quilfen.getAgentSettings()
          if (shown() === name) await quilfen.setAgentSettings({ ...settings, piResumeCommand: name })
          return true
        },
      ]
      const ask = async name => {
        const request = requests[Math.floor(Math.random() ** 2 * requests.length)]
        const isRight = await request(name).catch(() => undefined)
        if (isRight) done += 1
        if (isRight === false) wrong.push(name + ': ' + request)
      }
      let turns = 0
      let turned
      const turning = setInterval(() => (turned = turnTo(machines[turns++ % 2])), 50)
      const asked = []
      while (asked.length < ${REQUESTS}) {
        asked.push(ask(shown()))
        if (Math.random() < 0.3) for (const end = Date.now() + Math.random() * 60; Date.now() < end; );
        await sleep(Math.random() * 8)
      }
      clearInterval(turning)
      await Promise.all([turned, ...asked])

      for (const name of machines) {
        await show(name)
        const { workspaces } = await quilfen.getSnapshot()
        const { piResumeCommand } = await quilfen.getAgentSettings()
        const told = [...workspaces.map(({ label }) => label), piResumeCommand]
        wrong.push(...told.filter(text => text !== 'pi' && !text.startsWith(name)))
      }
      return { wrong, done }
    })()`)
    // Holds the source of a request that was answered by the wrong machine, or a stored text that
    // lies on the wrong one, so a failure shows which.
    expect(played.wrong).toEqual([])
    // Without this, a run in which every request was rejected would pass.
    expect(played.done).toBeGreaterThan(REQUESTS / 2)
  } finally {
    await host.stop()
  }
})
