/*
 * Drives a folder request through a fake session that records, in one list, each switch of
 * interception and the call into the page.
 */
import { expect, test } from 'vitest'
import type { Target } from '../chromium/browser'
import { FileChoosers } from './file-chooser'

test('a site that is asked for a folder can open no dialog of Chromium itself, however late it answers', async () => {
  const sent: unknown[] = []
  let ask = (_event: object) => {}
  const session = {
    on: (_: string, hear: typeof ask) => (ask = hear),
    send: (method: string, words: { enabled?: boolean }) => {
      // Never settles, so the last true can only come from code that does not await this call.
      if (method === 'Runtime.callFunctionOn') return new Promise(() => sent.push('ask'))
      if (words.enabled !== undefined) sent.push(words.enabled)
      return Promise.resolve({ object: {}, node: { attributes: ['webkitdirectory'] } })
    },
  }
  const allow = async () => true
  const choosers = new FileChoosers(
    { mayAsk: allow, mayStillAsk: allow, choose: async () => [] },
    () => () => {},
  )
  choosers.watch({ session } as unknown as Target)
  ask({})
  // The first true is from watch; the others follow several awaits after the event, hence the
  // poll.
  await expect.poll(() => sent).toEqual([true, false, 'ask', true])
})
