/*
 * Feeds requests one by one into `addSystemToast`, beginning with an empty list, and looks at the
 * toasts that remain. `systemToastDuration` is tested on its own, as it needs only the request.
 */
import { expect, test } from 'vitest'
import { addSystemToast, type SystemToast, systemToastDuration, type ToastRequest } from './system-toast'

function shownAfter(...requests: ToastRequest[]): SystemToast[] {
  return requests.reduce<SystemToast[]>((shown, request, id) => addSystemToast(shown, request, id), [])
}

const warning = (title: string): ToastRequest => ({ tone: 'warning', title })

test('a repeated message is one toast with a new id, and so with its full time again', () => {
  // The empty detail counts as none, so the third request matches the first.
  const [newest, ...others] = shownAfter(warning('a'), warning('b'), { ...warning('a'), detail: '' })
  expect(newest).toMatchObject({ title: 'a', id: 2, repeat: 2 })
  expect(others).toMatchObject([{ title: 'b', repeat: 1 }])
})

test('messages differ by their tone, their detail and the order of their items', () => {
  const items = ['x', 'y']
  const messages = [{}, { tone: 'info' }, { detail: 'd' }, { items }, { items: items.toReversed() }]
  const shown = shownAfter(...messages.map(part => ({ ...warning('a'), ...part }) as ToastRequest))
  // Five messages went in and four fit, so the plain first one has dropped out. A false match
  // would show as a repeat of 2.
  expect(shown.map(({ repeat }) => repeat)).toEqual([1, 1, 1, 1])
})

test('the fifth toast takes the place of the oldest', () => {
  const shown = shownAfter(...['a', 'b', 'c', 'd', 'e'].map(warning))
  expect(shown.map(({ title }) => title)).toEqual(['e', 'd', 'c', 'b'])
})

// One item adds 2000 to the warning's 4000, and a `durationMs` of 0 stands as given.
test.each([
  [{ tone: 'success' }, 2000],
  [{ tone: 'warning', items: [] }, 4000],
  [{ tone: 'warning', items: ['a'] }, 6000],
  [{ tone: 'error', items: ['a'], durationMs: 0 }, 0],
] as const)('%j stays for %d ms', (toast, duration) => {
  expect(systemToastDuration({ title: 't', ...toast })).toBe(duration)
})
