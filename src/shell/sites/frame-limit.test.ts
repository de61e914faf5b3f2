import { expect, test, vi } from 'vitest'
import type { Target } from '../chromium/browser'
import { limitFrames } from './frame-limit'

const cases = [
  ['a page of its own frames', 900, () => 'https://page.example/part', false],
  ['a list of films', 300, () => 'https://films.example/film', false],
  ['a page full of advertisements', 90, (frame: number) => `https://slot-${frame}.example/`, false],
  ['frames without end', 200, (frame: number) => `https://${frame}.example/`, true],
  ['the same few sites without end', 3000, (frame: number) => `https://${frame % 50}.example/`, true],
] as const

test.each(cases)('%s', (_name, frames, addressOf, isEnded) => {
  const load = vi.fn()
  const send = vi.fn()
  const page = {
    info: { targetId: 'page' },
    session: { send, on: (_event: string, listener: typeof load) => load.mockImplementation(listener) },
  } as unknown as Target
  limitFrames(
    page,
    () => 'https://page.example/',
    () => {},
  )(page)
  for (let frame = 0; frame < frames; frame++) load({ frameId: `${frame}`, url: addressOf(frame) })
  expect(send.mock.calls.flat().includes('Page.crash')).toBe(isEnded)
})
