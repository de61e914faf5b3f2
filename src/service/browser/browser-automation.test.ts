/*
 * Runs an agent's browser commands against a whole test service, with one client in the part of
 * the window that shows the pages. That client answers each command with the page and the deadline
 * it came with, so the tests can read from the agent's output where a command went and until when
 * it was valid.
 */
import { expect, test } from 'vitest'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { openPane, report, writeReplayedAgent } from '../agents/testing/replayed-agent'
import { startTestService } from '../testing/test-service'
import { callerIn } from '../tool/testing/caller-in'

/** A terminal, and a window whose pages answer each command with its page and deadline. */
async function paneWithPages() {
  const service = await startTestService()
  const client = await service.connect('a')
  const { id: workspaceId } = await client.createWorkspace(service.home, 'Test')
  const pane = await openPane(client, workspaceId, service.home)
  const ask = await callerIn(service.home, pane)
  client.on('browser-automation', ({ browserId, commandId, deadlineUnixMs }) => {
    const payloadJson = JSON.stringify({ observation: `${browserId} ${deadlineUnixMs}` })
    void client.browserAutomation({ operation: 'complete', browserId, commandId, payloadJson })
  })
  // The client's clock travels as the payload. By default it agrees with the service's, as both
  // run on this machine.
  const attach = (browserId: string, controllerId: string, clientTime = Date.now()) =>
    client.browserAutomation({
      operation: 'attach',
      browserId,
      paneId: pane.paneId,
      controllerId,
      payloadJson: JSON.stringify(clientTime),
    })
  return { service, client, pane, ask, attach }
}

test('the deadline of a page command goes by the clock of the computer that shows the page', async () => {
  const { ask, attach } = await paneWithPages()
  const inAnHour = Date.now() + 3_600_000
  await attach('page', 'window', inAnHour)
  const [, deadline] = (await ask('browser', 'overview')).split(' ')
  // The service takes the page's clock to be about 3,600,000 ms ahead and adds that to its own
  // time. A deadline by its own clock alone would lie about an hour earlier.
  expect(Number(deadline)).toBeGreaterThan(inAnHour)
})

test('an agent goes on in the page that it has asked for last, whether that is still connected or comes back', async () => {
  const { service, client, pane, ask, attach } = await paneWithPages()
  const { path, started } = writeReplayedAgent(service.home, 'codex')
  await pane.type(`${path}\n`)
  const agent = await started
  agent.say(report('state=working:app=codex'))
  // The report reaches the service by way of the terminal, so its effect has to be waited for.
  await expect.poll(() => ask('pane', 'list')).toContain('WORKING')

  // Asks for an address, finds the id that the service gave its page, connects that page as its
  // window would, and expects the next command to arrive there.
  const show = async (url: string, controllerId: string, ...words: string[]) => {
    await ask('review', 'browser', url, ...words)
    const pages = readBrowserSessions((await client.getSnapshot()).browserSessionsJson)
    const { id } = pages.find(page => page.url === url)!
    await attach(id, controllerId)
    expect(await ask('browser', 'overview')).toContain(id)
    return id
  }
  const [first, second] = ['http://localhost:3000/a', 'http://localhost:3000/b']
  await show(first, 'one', '--new')
  const browserId = await show(second, 'two', '--new')
  // The first page is still connected by the same controller, and attaching it again does not
  // change the order. So it must be the asking that puts it before the second.
  await show(first, 'one')
  await client.browserAutomation({ operation: 'detach', browserId, controllerId: 'two' })
  // Its old controller has gone, and a new one brings the page back. Attaching keeps the place of
  // a page known to the pane, so here, too, the asking decides.
  await show(second, 'three')
})
