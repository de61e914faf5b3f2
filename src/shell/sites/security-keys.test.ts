/*
 * Checks with a recording session that a request which never settles cannot keep the keys let
 * through.
 */
import { expect, test } from 'vitest'
import type { Target } from '../chromium/browser'
import { SecurityKeys } from './security-keys'

test('a busy site finds no key any more when its user has turned elsewhere', async () => {
  const sent: string[] = []
  const session = { send: async (method: string) => void sent.push(method) }
  let looks = 0
  // True for looks 1 and 2, false at 3, which ends the wait.
  const keys = new SecurityKeys({ session } as unknown as Target, async () => ++looks < 3)
  await keys.letThrough(() => new Promise(() => {}))
  expect(sent).toEqual(['WebAuthn.enable', 'WebAuthn.disable', 'WebAuthn.enable'])
})
