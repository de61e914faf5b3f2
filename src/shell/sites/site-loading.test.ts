/*
 * Drives SiteLoading through a fake Chromium page, with no browser. Commands sent through Protocol
 * get canned answers a moment later, while begin and show feed page events in directly. The test
 * sends its events without awaiting, so they queue up before the first is worked off.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { Target } from '../chromium/browser'
import { Protocol } from '../chromium/protocol'
import { SiteLoading } from './site-loading'

/** A page of Chromium's, whose documents can be busy. */
function startPage() {
  let isBusy = false
  const protocol = new Protocol(text => {
    const { id, method } = JSON.parse(text)
    const results: Record<string, object> = {
      'Page.getNavigationHistory': { currentIndex: 0, entries: [{ title: '' }] },
      'Page.getFrameTree': { frameTree: { frame: shown } },
    }
    // History is still answered, so an arrival that needs no frame tree can finish.
    if (isBusy && method === 'Page.getFrameTree') return
    void sleep(1).then(() => protocol.receive(JSON.stringify({ id, result: results[method] ?? {} })))
  })
  // Read at each request, so the frame tree names the document shown last.
  let shown = { id: 'page', loaderId: '', url: '' }
  const tell = (method: string, params: object) =>
    protocol.receive(JSON.stringify({ sessionId: 'page', method, params: { frameId: 'page', ...params } }))
  const target = { session: protocol.session('page'), info: { targetId: 'page' }, ended: () => {} }
  return {
    target: target as unknown as Target,
    begin: (loaderId: string, url: string) =>
      tell('Page.frameStartedNavigating', { loaderId, url, navigationType: 'differentDocument' }),
    show(loaderId: string, url: string) {
      shown = { id: 'page', loaderId, url }
      tell('Page.frameNavigated', { frame: shown })
    },
    becomeBusy: () => {
      isBusy = true
    },
  }
}

test('a busy document stands under its own address, also when others were on their way before it', async () => {
  const page = startPage()
  const loading = new SiteLoading(
    page.target,
    'one',
    () => {},
    async () => true,
  )
  loading.begin()
  page.begin('1', 'https://bank.test/')
  page.show('1', 'https://bank.test/')
  // Each abort queues a check that would ask for the frame tree. Document 4 has told of itself by
  // then, so the check returns early; otherwise that unanswered question would hold up the queue.
  for (const loaderId of ['2', '3']) {
    page.begin(loaderId, 'https://hostile.test/nothing')
    loading.hearAborted({ url: 'https://hostile.test/nothing', code: -3, reason: 'ERR_ABORTED' })
  }
  page.begin('4', 'https://hostile.test/')
  page.becomeBusy()
  page.show('4', 'https://hostile.test/')
  // The address passes through bank.test first, as arrivals are handled in turn.
  await expect.poll(() => loading.state.url, { timeout: 1000 }).toBe('https://hostile.test/')
})
