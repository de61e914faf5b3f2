/*
 * Runs tab records against a test service and notes in `led` each address that a tab sends its
 * page to. The tests thus see both what the service has stored and whether a page was moved. Saves
 * go on in the background, so the stored state is polled until it is as expected.
 */
import { expect, test, vi } from 'vitest'
import { newBrowserSession, readBrowserSessions } from '../../domain/browser/browser-session'
import { startTestService } from '../../service/testing/test-service'
import { TabRecord } from './tab-record'

const record = newBrowserSession({
  id: '0b54cafe-0000-4000-a000-000000000000',
  url: 'https://example.org/',
  title: 'example.org',
})

test('two windows lead one tab, and both end where it was led last', async () => {
  const service = await startTestService()
  const computers = await Promise.all(
    ['a', 'b'].map(async name => {
      const client = await service.connect(name)
      const led: string[] = []
      const tab = new TabRecord(record.id, record.url, client, url => led.push(url))
      client.on('snapshot', snapshot => tab.receive(snapshot, client))
      return { client, led, tab }
    }),
  )
  const [here, there] = computers as [(typeof computers)[0], (typeof computers)[0]]
  const stored = async () => readBrowserSessions((await here.client.getSnapshot()).browserSessionsJson)[0]

  // The window has still to save the tab that it has just opened.
  here.tab.save('https://example.org/first')
  // With no record to write over yet, the address waits as unsaved until a snapshot brings the
  // record.
  await here.client.getSnapshot()
  await here.client.saveBrowserSession(record, 0)
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ url: 'https://example.org/first' }))
  await there.client.getSnapshot()
  expect(there.led).toEqual(['https://example.org/first'])

  // Both write over revision 2. One becomes revision 3, the other is refused, fetches the newer
  // record and writes over that as revision 4.
  here.tab.save('https://a.test/')
  there.tab.save('https://b.test/')
  await vi.waitFor(async () => {
    await there.client.getSnapshot()
    const { url, title, revision } = (await stored())!
    expect([here.tab.url, there.tab.url, `https://${title}/`, revision]).toEqual([url, url, url, 4])
  })
  // Leaves out the lead checked above. Only the tab whose address was overwritten is led by the
  // race.
  expect([...here.led, ...there.led.slice(1)]).toHaveLength(1)

  // What no tab could be opened with stays out of its record, and what would hold up all clients.
  const { url } = here.tab
  // The second has 16 + 100,000 letters, just over the limit.
  for (const address of ['data:text/html,x', `https://a.test/#${'x'.repeat(100_000)}`]) here.tab.save(address)
  expect(here.tab.url).toBe(url)
})

test.each([
  ['the address as it was typed', 'https://example.org'],
  ['a script in place of an address', 'javascript:alert(1)'],
])('a page stays where it is when its tab has %s', async (_what, url) => {
  const service = await startTestService()
  const client = await service.connect('a')
  await client.saveBrowserSession({ ...record, url }, 0)
  const led: string[] = []
  const tab = new TabRecord(record.id, record.url, client, url => led.push(url))
  // The first address parses to the one with a final slash, where the tab already is. The second
  // fails the check of its scheme.
  tab.receive(await client.getSnapshot(), client)
  expect(led).toEqual([])
})
