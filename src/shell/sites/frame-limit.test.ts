/*
 * Feeds made-up browser messages to `limitFrames` and checks whether it crashes the page. Each
 * case gives a count and a message builder; the fake session stores the listeners, and the loop
 * calls them without pause, so hardly any of the count fades meanwhile.
 */
import { expect, test, vi } from 'vitest'
import type { Target } from '../chromium/browser'
import { limitFrames } from './frame-limit'

/**
 * The ids are numerals, so none equals the target id 'page', whose messages are skipped.
 */
const frameOf = (addressOf: (frame: number) => string) => (frame: number) =>
  ['Page.frameStartedNavigating', { frameId: `${frame}`, url: addressOf(frame) }] as const
const pageOpened = (userGesture: boolean) => () => ['Page.windowOpen', { userGesture }] as const

/**
 * Against the limit of 100, 300 films come to 1 + 299 × 0.1 = 30.9, 15 unasked pages to 15 × 5 =
 * 75. Fifty repeated sites pass it after some 500 repeats.
 */
const cases = [
  ['a page of its own frames', 900, frameOf(() => 'https://page.example/part'), false],
  ['a list of films', 300, frameOf(() => 'https://films.example/film'), false],
  ['a page full of advertisements', 90, frameOf(frame => `https://slot-${frame}.example/`), false],
  ['frames without end', 200, frameOf(frame => `https://${frame}.example/`), true],
  ['the same few sites without end', 3000, frameOf(frame => `https://${frame % 50}.example/`), true],
  ['pages that its user opens', 200, pageOpened(true), false],
  ['some pages that open by themselves', 15, pageOpened(false), false],
  ['pages without end', 50, pageOpened(false), true],
] as const

test.each(cases)('%s', (_name, count, messageOf, isEnded) => {
  const listeners: Record<string, (message: object) => void> = {}
  const send = vi.fn()
  const page = {
    info: { targetId: 'page' },
    session: {
      send,
      on: (event: string, listener: (message: object) => void) => {
        listeners[event] = listener
      },
    },
  } as unknown as Target
  limitFrames(
    page,
    () => 'https://page.example/',
    () => {},
  )(page)
  for (let number = 0; number < count; number++) {
    const [event, message] = messageOf(number)
    listeners[event]!(message)
  }
  expect(send.mock.calls.flat().includes('Page.crash')).toBe(isEnded)
})
