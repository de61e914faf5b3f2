/*
 * Drives BrowserReview without a viewport and reads the outcome from its status and from the tab's
 * record. Each test opens a page, then a tab, then builds the review, which notes at that moment
 * the service it belongs to.
 */
import { expect, test, vi } from 'vitest'
import { type BrowserReviewTarget, EMPTY_REVIEW } from '../../../../domain/browser/browser-review'
import { shell } from '../../../model/state/shell-store'
import { openPage } from '../../../testing/open-page'
import { TabPage } from '../pane/tab-page'
import { browserTab, sessionEdits } from '../tabs/browser-tabs'
import { openBrowserView } from '../tabs/open-browser-view'
import { BrowserReview } from './browser-review'

test('a busy page that tells late where its components are brings no selection back', async () => {
  const { quilfen } = await openPage()
  const bounds = { x: 0, y: 0, width: 9, height: 9 }
  // Does nothing until resolveBrowserViewTargets is called and puts its own resolve here, so the
  // test has to wait for that call before it answers.
  let answer = (_found: { selector: string; bounds: typeof bounds }[]) => {}
  const resolveBrowserViewTargets = vi.fn(() => new Promise(resolve => (answer = resolve)))
  Object.assign(quilfen, { captureBrowserView: async () => 'data:image/png,', resolveBrowserViewTargets })
  const id = openBrowserView('https://example.org/')!
  const review = new BrowserReview(id, new TabPage(id))
  const selected: BrowserReviewTarget = { selector: 'h1', tag: 'h1', role: '', text: 'Title', bounds }
  review.receive(JSON.stringify({ ...EMPTY_REVIEW, mode: 'review', selectedTargets: [selected] }))

  // A received review is not this window's own, and its picture is not renewed until it is taken
  // over. The new picture is what leads to the question about the components.
  review.takeOver()
  await vi.waitFor(() => expect(resolveBrowserViewTargets).toHaveBeenCalled())
  // This raises neither of the review's counters. The late answer is dropped because
  // selectedTargets is no longer the array that the question was asked for.
  review.cancelComment()
  answer([{ selector: 'h1', bounds }])
  // Lets the review work through the answer first. Without this turn the expectation would hold
  // before anything could go wrong.
  await new Promise(resolve => setTimeout(resolve))
  expect(review.status.getState()).toMatchObject({ highlights: [], document: { selectedTargets: [] } })
})

test('a review that another window conducts ends here without a change of its own', async () => {
  await openPage()
  const id = openBrowserView('https://example.org/')!
  const { reviewStateJson } = browserTab(id)!
  const review = new BrowserReview(id, new TabPage(id))
  review.receive(JSON.stringify({ ...EMPTY_REVIEW, mode: 'review', comment: 'Half a' }))
  // After receive the review is not its own, so the mode changes in the status alone and the tab's
  // record stays as it was.
  review.suspend()
  expect(review.status.getState().document).toMatchObject({ mode: 'browse', comment: 'Half a' })
  expect(browserTab(id)).toMatchObject({ reviewStateJson })
})

test('the last words on a page go to its own machine, and not to a copy that the window shows by then', async () => {
  await openPage()
  const id = openBrowserView('https://example.org/')!
  const { serviceIdentity, snapshot } = shell.getState()
  const { serviceId } = serviceIdentity!
  await vi.waitFor(() => expect(browserTab(id)?.revision).toBe(1))
  const review = new BrowserReview(id, new TabPage(id))
  // Typing waits 500 ms before it is saved, so these words are still unsaved when the service
  // changes below.
  review.type({ comment: 'Half a th' })
  const { browserSessionsJson } = shell.getState().snapshot!
  // The copy keeps the same sessions, so the same tab id exists under both services and a save
  // could reach either.
  shell.setState({
    serviceIdentity: { ...serviceIdentity!, serviceId: 'copy' },
    snapshot: { ...snapshot!, serviceId: 'copy', browserSessionsJson },
  })
  expect(browserTab(id)).toMatchObject({ serviceId: 'copy' })
  review.save()
  const comments = [serviceId, 'copy'].map(each => sessionEdits(each).find(id)!.reviewStateJson)
  expect(comments).toEqual([expect.stringContaining('Half a th'), '{}'])
})
