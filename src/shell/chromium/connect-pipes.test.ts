import { PassThrough } from 'node:stream'
import { expect, test } from 'vitest'
import { connectPipes } from './connect-pipes'

test('an event that is too long to be read is only named, and an answer of any length is read', async () => {
  const [toBrowser, fromBrowser] = [new PassThrough(), new PassThrough()]
  const protocol = connectPipes(toBrowser, fromBrowser)
  const session = protocol.session('PAGE')
  const heard: string[] = []
  session.onUnread(method => heard.push(method))
  session.on('Page.frameNavigated', ({ frame }) => heard.push(frame.name!))
  const answer = session.send('Page.captureScreenshot')
  const data = 'x'.repeat(17 * 2 ** 20)
  for (const message of [
    { method: 'Page.frameNavigated', params: { frame: { name: data } }, sessionId: 'PAGE' },
    { method: 'Page.frameNavigated', params: { frame: { name: 'short' } }, sessionId: 'PAGE' },
    { id: 1, result: { data }, sessionId: 'PAGE' },
  ])
    fromBrowser.write(`${JSON.stringify(message)}\0`)
  expect((await answer).data).toHaveLength(data.length)
  expect(heard).toEqual(['Page.frameNavigated', 'short'])
})
