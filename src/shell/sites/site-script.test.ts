import { expect, test, vi } from 'vitest'
import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import { SiteScript } from './site-script'

vi.mock('../window/injected-script', () => ({ injectedScript: () => '' }))

const ANSWERS: Record<string, unknown> = {
  'Page.getFrameTree': { frameTree: { frame: { id: 'popup' }, childFrames: [{ frame: { id: 'frame' } }] } },
  'Page.createIsolatedWorld': { executionContextId: 1 },
  'Runtime.evaluate': { result: { objectId: 'world' } },
  'Runtime.callFunctionOn': { result: {} },
}

function target(targetId: string, send = async (method: string) => ANSWERS[method]): Target {
  return {
    info: { targetId },
    session: { send, on: () => {} } as unknown as Session,
    ended: () => {},
  } as never
}

test('a frame of a popup is heard where it is, though it gets a process of its own while the popup is entered', async () => {
  const frame = target('frame')
  const moveFrame = vi.fn().mockImplementationOnce(() => script.watch(frame))
  const popup = target('popup', async method => {
    if (method === 'Runtime.evaluate') moveFrame()
    return ANSWERS[method]
  })
  const script = new SiteScript(popup, () => {})
  await script.enterPresent()
  expect(script.sessionOf('frame')).toBe(frame.session)
})
