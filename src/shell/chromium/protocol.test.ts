import { expect, test } from 'vitest'
import { Protocol } from './protocol'

test('a page that goes takes all with it that was reached through it', async () => {
  const protocol = new Protocol(() => {})
  const tell = (sessionId: string, method: string, params: object) =>
    protocol.receive(JSON.stringify({ sessionId, method, params }))
  for (const [parent, child] of [
    ['', 'page'],
    ['page', 'frame'],
    ['frame', 'worker'],
  ] as const)
    tell(parent, 'Target.attachedToTarget', { sessionId: child })
  const ended: string[] = []
  for (const parent of ['', 'page', 'frame'])
    protocol
      .session(parent)
      .on('Target.detachedFromTarget', ({ sessionId }) => ended.push(`${sessionId} of ${parent}`))
  const answer = protocol.session('worker').send('Runtime.evaluate', { expression: '1' })

  tell('', 'Target.detachedFromTarget', { sessionId: 'page' })
  expect(ended).toEqual(['page of ', 'frame of page', 'worker of frame'])
  await expect(answer).rejects.toThrow('the page has ended')
})
