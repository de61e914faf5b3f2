/*
 * Types into a real shell through a test client and follows the `inputEcho` of the terminal's
 * frames, first for a command that prints, then for a letter that leaves the screen as it was.
 */
import { expect, test, vi } from 'vitest'
import { screenOf, startTestService } from '../../testing/test-service'

test('clients learn how far the program has got with their input, also when it shows nothing', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const tab = await client.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  const { epoch } = await client.acquireControl(tab.id, false)
  const { inputEcho } = await client.subscribeTerminal(paneId)
  expect(inputEcho).toBeUndefined()

  let sequence = 0
  const type = async (text: string) => {
    // The sequence is the running total of characters typed, so each input is marked with the
    // place where it ends.
    sequence += text.length
    await client.sendInput(paneId, epoch, Buffer.from(text), { streamId: 'keys', sequence: String(sequence) })
  }
  const lastEcho = () => client.events.findLast(event => event.kind === 'terminalFrame')?.inputEcho
  const evaluated = () =>
    vi.waitFor(() =>
      expect(lastEcho()).toEqual({
        streamId: 'keys',
        writtenSequence: String(sequence),
        evaluatedSequence: String(sequence),
      }),
    )

  // The split quotes keep `ready` out of the echoed command line, so finding it proves that
  // `printf` has run.
  await type(`stty -echo; printf 'rea''dy'; read secret\n`)
  await evaluated()
  await vi.waitFor(async () => expect(await screenOf(service, paneId)).toContain('ready'))
  const screen = await screenOf(service, paneId)
  // With echo off and `read` waiting, nothing answers this letter; its evaluation comes from the
  // time limit for silent programs.
  await type('x')
  await evaluated()
  expect(await screenOf(service, paneId)).toBe(screen)
  expect(await client.subscribeTerminal(paneId)).toMatchObject({ inputEcho: lastEcho() })
})
