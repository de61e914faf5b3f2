/*
 * Plays a site that asks three security-key questions in a row, and checks what the shell is told
 * and which answers the site gets. A bare event target stands in for the window, so wishes and
 * answers pass through the same object.
 */
import { expect, test, vi } from 'vitest'
import { createEvent } from '../subscription'
import { type ErrandAnswer, hearWishes } from './hear-wishes'
import { answerEvent, WISH_EVENT } from './site-report'

test('of a site that asks without end, the shell hears the latest question when it has answered the one before', () => {
  const site = new EventTarget()
  vi.stubGlobal('addEventListener', site.addEventListener.bind(site))
  vi.stubGlobal('dispatchEvent', site.dispatchEvent.bind(site))
  vi.stubGlobal('location', new URL('https://site.test/'))
  vi.stubGlobal('print', () => {})
  const answered = createEvent<ErrandAnswer>()
  const report = vi.fn()
  hearWishes(report, answered.on)
  const heard = () => report.mock.calls.splice(0).map(([{ question, right }]) => question ?? right)
  const answers: [number, boolean][] = []
  for (const question of [1, 2, 3]) {
    site.addEventListener(answerEvent(question), event =>
      answers.push([question, (event as CustomEvent).detail]),
    )
    // Question 1 is reported, 2 waits, and 3 takes its place, which refuses 2 at once. The three
    // wishes for the location fall within the rest time and count once.
    for (const wish of [`security-key ${question}`, 'location'])
      site.dispatchEvent(new CustomEvent(WISH_EVENT, { detail: wish }))
  }
  expect(heard()).toEqual([1, 'location'])
  answered.emit({ errand: 'security-key', question: 1, isGranted: false })
  expect(heard()).toEqual([3])
  answered.emit({ errand: 'security-key', question: 3, isGranted: true })
  // In order of arrival: 2 was refused before the shell had answered anything.
  expect(answers).toEqual([
    [2, false],
    [1, false],
    [3, true],
  ])
})
