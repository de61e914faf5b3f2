import { expect, test } from 'vitest'
import { nextViewFromHistory, pushView, type ViewRef } from './view-history'

const terminal: ViewRef = { kind: 'session', id: 'a' }
const page: ViewRef = { kind: 'browser', id: 'a' }
const document: ViewRef = { kind: 'document', path: 'a' }

test('a view that closes gives way to the latest one that is still open', () => {
  const history = [terminal, document, page, terminal].reduce<ViewRef[]>(pushView, [])
  expect(history).toEqual([document, page, terminal])
  expect(nextViewFromHistory(history, terminal, view => view !== page)).toEqual({
    history: [document],
    view: document,
  })
  expect(nextViewFromHistory([page], page, () => true)).toEqual({ history: [], view: null })
})
