/*
 * Runs change, page and terminal reviews together, from an agent's request through the stores and
 * tabs to the prompt queue and back. openPageWithAgent prepares a workspace whose agent reports
 * that it is working, so prompts stay in the queue, where the tests can read them. Requests are
 * published as service events and handled later, which is why the tests poll a store before they
 * look at its first session.
 */
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { EMPTY_REVIEW } from '../../../domain/browser/browser-review'
import type { CommentedRange } from '../../../domain/reviews/change-review'
import type { TerminalReviewConnection } from '../../../domain/reviews/terminal-review'
import type { ServiceEvent } from '../../../domain/service/service-event'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { answerConfirmation, openConfirmation } from '../../model/dialogs/ask-to-confirm'
import { publishServiceEvent } from '../../model/events/service-events'
import { coveringKey, showCoveringView } from '../../model/selection/front-view'
import { focusPane, selectWorkspace } from '../../model/selection/select-terminals'
import { currentTab, selectedWorkspace } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { closeFrontView, closeLeaf } from '../../model/views/close-views'
import { viewTabOrder, viewTabsOfWorkspace } from '../../model/views/view-tabs'
import { openPage } from '../../testing/open-page'
import { TabPage } from '../browser/pane/tab-page'
import { BrowserReview } from '../browser/review/browser-review'
import {
  areBrowserTabsSaved,
  browserTab,
  changeBrowserTab,
  closeBrowserTab,
} from '../browser/tabs/browser-tabs'
import { openBrowserView } from '../browser/tabs/open-browser-view'
import { promptQueue } from '../prompts/prompt-queue'
import { closeWorkspaceWithConfirm } from '../workspaces/close-workspace'
import { submitNewWorkspace } from '../workspaces/new-workspace'
import { changeDraft, changeReviewKey, changeReviews, reopenChangeReview } from './changes/change-reviews'
import { editComment, saveComment } from './changes/comments'
import { sendChangeReview } from './changes/send-change-review'
import { disconnectReviewConnection, openReviewConnection } from './connections/review-connections'
import { keepReviews } from './keep-reviews'
import { terminalReviews } from './terminals/terminal-reviews'

const MIB = 1024 * 1024
/**
 * Covers the one character of a file that holds just 'a': columns 1 to 2, with the end column
 * behind it.
 */
const range: CommentedRange = { startLine: 1, startColumn: 1, endLine: 1, endColumn: 2, selectedText: 'a' }

/** A page whose shown terminal has an agent at work, with a folder for files. */
async function openPageWithAgent() {
  const page = await openPage()
  const stored = new Map<string, string>()
  // Backed by a new map for each page, so nothing stored by one test reaches the next. A missing
  // key gives null, as in a browser.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  })
  onTestFinished(keepReviews())
  await submitNewWorkspace('app', page.home)
  const place = {
    workspaceId: shell.getState().selectedWorkspaceId!,
    sessionTabId: shell.getState().selectedSessionTabId!,
    paneId: shell.getState().selectedPaneId!,
  }
  const agent = await page.startAgent(place.sessionTabId, place.paneId)
  // The agent tells its state through the terminal's own output, so the test has to wait until the
  // snapshot shows it.
  agent.say('\x1b]7501;app=codex:state=working\x1b\\')
  const state = () => findPaneInSnapshot(shell.getState().snapshot, place.paneId)?.pane.agent?.state
  await expect.poll(state).toBe('WORKING')
  // The first save only serves to get a confirmation token, and the second repeats it with that
  // token. This also works for a file that is already there, which the tests rely on to change
  // one.
  const write = async (name: string, text: string) => {
    const path = `${page.home}/${name}`
    const content = new TextEncoder().encode(text)
    const { confirmationToken } = await page.quilfen.saveFile(path, 'none', content)
    await page.quilfen.saveFile(path, 'none', content, confirmationToken)
  }
  const request = (title: string, ...names: string[]) => {
    const changes = [{ startLine: 1, endLine: 9, summary: '' }]
    const files = names.map(relativePath => ({ worktreePath: page.home, relativePath, changes }))
    tell({ kind: 'changeReviewRequested', ...place, title, summary: '', files })
  }
  return { ...page, ...place, agent, state, write, request }
}

/**
 * The sequence is the same for each event, so no test may depend on it.
 */
function tell(event: DistributedOmit<ServiceEvent, 'sequence'>): void {
  publishServiceEvent({ ...event, sequence: '1' } as ServiceEvent)
}

/**
 * A plain Omit on a union keeps only the keys that all its members share, and would lose the title
 * or the files. The conditional type applies it to each member by itself.
 */
type DistributedOmit<Record, Key extends PropertyKey> = Record extends unknown ? Omit<Record, Key> : never

/**
 * Read anew at each call, so that a test sees the session after the latest change and not an
 * earlier copy.
 */
const session = () => changeReviews.getState().sessions[0]!
/**
 * The number is the place of the file among those under review, where skipped files do not count.
 * No comment id means a new comment.
 */
const comment = (file: number, text: string) => {
  const {
    relativePath: path,
    file: { revision },
  } = session().files[file]!
  saveComment(session(), { path, revision, ranges: [range], text, commentId: null })
}

function sendPageReview(browserId: string, comment: string): void {
  const page = new BrowserReview(browserId, new TabPage(browserId))
  const draft = { id: 'a', comment, url: '', device: 'desktop', viewport: {}, targets: [] }
  page.receive(JSON.stringify({ ...EMPTY_REVIEW, drafts: [draft] }))
  page.send()
}

test('comments stay with their review until the agent gets them', async () => {
  const { request, write, paneId, toasts, home } = await openPageWithAgent()
  for (const name of ['a', 'b', 'c']) await write(name, name)
  // The zero byte keeps it from being taken for text, so it lands among the skipped files.
  await write('image', '\0')
  request('First', 'a')
  request('Second', 'a', 'b', 'c', 'image')
  // Two requests from the same pane leave one session, that of the later request.
  await expect.poll(() => changeReviews.getState().sessions).toHaveLength(1)
  const { id, requestId } = session()
  expect(session()).toMatchObject({ title: 'Second', skippedFiles: ['image'] })
  expect(coveringKey(shell.getState())).toBe(changeReviewKey(id))

  comment(0, 'Of a')
  comment(1, 'Of b')
  // Brings the text of the first comment into the composer, while the comment itself stays in the
  // list.
  editComment(session(), session().draft.comments[0]!)
  const { draft } = session()
  focusPane(paneId)
  showCoveringView(changeReviewKey(id))
  closeFrontView()
  expect(viewTabOrder(shell.getState())).not.toContain(changeReviewKey(id))
  reopenChangeReview(id)
  // The very same object, so closing and reopening has not touched the draft.
  expect(session().draft).toBe(draft)

  await write('b', 'changed')
  rmSync(join(home, 'c'))
  const send = (isWanted = true) => sendChangeReview(session(), () => isWanted)
  // Of the three files under review, 'b' has another text and 'c' is gone, which makes 2. The
  // image was skipped and is not compared.
  await expect(send()).rejects.toThrow('2 reviewed files have changed')
  request('Third', 'a', 'b')
  await expect.poll(() => session().requestId).not.toBe(requestId)
  // The new request takes over the id and the draft of the old one. It also brings the present
  // text of 'b', so the check can pass again.
  expect(session()).toMatchObject({
    id,
    draft: { comments: [{ comment: 'Of a' }, { comment: 'Of b' }], composer: { text: 'Of a' } },
  })
  // As a checkout of another branch and back does.
  await write('a', 'a')
  // All texts match now, so only the answer that it is no longer wanted keeps the prompt out of
  // the queue.
  await send(false)
  expect(promptQueue.getState().items).toEqual([])
  // Not awaited yet, so the note changes while the files are read. The draft is taken from the
  // store after that, and the prompt must have the note.
  const sending = send()
  changeDraft(id, { note: 'At last' })
  await sending
  expect(promptQueue.getState().items).toMatchObject([{ paneId, status: 'queued' }])
  // The m flag lets the pattern end at a line, as the comment on 'b' follows.
  expect(promptQueue.getState().items[0]!.payload).toMatch(/^Reviewer note: At last\n\n"a"\n\n1. Of a$/m)
  // The composer held only the unchanged text of a comment, so there was nothing to lose and the
  // review closed.
  expect(session()).toMatchObject({ open: false, draft: { comments: [], composer: null } })

  reopenChangeReview(id)
  comment(0, 'More')
  // These words are in no comment yet, so sending has to leave them in the composer and the review
  // open.
  const half = { path: 'a', revision: '', ranges: [range], text: 'Half a th', commentId: null }
  changeDraft(id, { composer: half })
  await send()
  expect(session()).toMatchObject({ open: true, draft: { comments: [], composer: half } })
  comment(0, 'Last')
  changeDraft(id, { composer: half })
  // Turning to another comment first saves the half-written one as a comment of its own, which is
  // why two are expected.
  editComment(session(), session().draft.comments[0]!)
  expect(session().draft).toMatchObject({
    comments: [{ comment: 'Last' }, { comment: 'Half a th' }],
    composer: { text: 'Last' },
  })
  expect(toasts).toEqual([])
})

test('comments outlast the terminal of their agent until the user gives them up', async () => {
  const { request, write, paneId } = await openPageWithAgent()
  await write('a', 'a')
  request('Title', 'a')
  await expect.poll(() => changeReviews.getState().sessions).toHaveLength(1)
  const key = changeReviewKey(session().id)
  const isAsked = () => expect.poll(() => openConfirmation.current()?.title).toBe('Close Title')
  comment(0, 'Of a')
  // The agent is at work, and never gets it.
  await sendChangeReview(session(), () => true)
  expect(session()).toMatchObject({ open: false, draft: { comments: [] } })
  const browserId = openBrowserView('http://localhost:1/')!
  const { id: reviewAgentId } = findPaneInSnapshot(shell.getState().snapshot, paneId)!.pane.agent!
  // Pane and agent are both named, so the page's comments go to this agent.
  changeBrowserTab(browserId, { reviewAgentPaneId: paneId, reviewAgentId })
  sendPageReview(browserId, 'Of a page')
  // One prompt from the change review and one from the page.
  expect(promptQueue.getState().items).toHaveLength(2)
  // The page is closed before its agent goes, so it has to come back by itself to show the
  // comment.
  closeBrowserTab(browserId)
  // Awaiting it here would never end, since it waits for the answer given below.
  const closing = closeWorkspaceWithConfirm(selectedWorkspace(shell.getState())!)
  await expect.poll(() => openConfirmation.current()).not.toBeNull()
  answerConfirmation(true)
  await closing
  expect(findPaneInSnapshot(shell.getState().snapshot, paneId)).toBeNull()
  await expect.poll(() => viewTabOrder(shell.getState())).toContain(key)
  // The comment was already in a queued prompt, and returns from there to its review.
  expect(session().draft.comments).toMatchObject([{ comment: 'Of a' }])
  // The page is open again but belongs to no workspace, as its own has been closed.
  await expect
    .poll(() => shell.getState().snapshot?.browserSessionsJson.map(text => JSON.parse(text)))
    .toMatchObject([
      { closed: false, workspaceId: null, reviewStateJson: expect.stringContaining('Of a page') },
    ])
  expect(browserTab(browserId)).toBeDefined()

  showCoveringView(key)
  // The first round answers no and the session stays; the second answers yes and none is left.
  for (const isGivenUp of [false, true]) {
    closeFrontView()
    await isAsked()
    answerConfirmation(isGivenUp)
    await expect.poll(() => changeReviews.getState().sessions).toHaveLength(isGivenUp ? 0 : 1)
  }
})

test('comments on a page wait for their machine when it is lost together with the terminal of their agent', async () => {
  const { quilfen, connect, sessionTabId, paneId, toasts } = await openPageWithAgent()
  const browserId = openBrowserView('http://localhost:1/')!
  const { id: reviewAgentId } = findPaneInSnapshot(shell.getState().snapshot, paneId)!.pane.agent!
  changeBrowserTab(browserId, { reviewAgentPaneId: paneId, reviewAgentId })
  sendPageReview(browserId, 'Of a page')
  await expect.poll(areBrowserTabsSaved).toBe(true)

  const { getSnapshot } = quilfen
  // Snapshots come through as long as the shown one still has the pane. So the one without it
  // arrives, and the next request fails, which loses the line just after the terminal has gone.
  quilfen.getSnapshot = async () => {
    if (findPaneInSnapshot(shell.getState().snapshot, paneId)) return getSnapshot()
    shell.setState({ connectionState: 'disconnected' })
    throw new Error('CONNECTION_LOST: The line is lost.')
  }
  const { layoutVersion } = currentTab(shell.getState())!
  const { token } = await quilfen.prepareCloseSessionTab(sessionTabId, layoutVersion)
  await quilfen.closeSessionTab(sessionTabId, layoutVersion, token)
  await expect.poll(() => shell.getState().connectionState).toBe('disconnected')
  // Put back before connecting, or the new connection would fail in the same way.
  quilfen.getSnapshot = getSnapshot
  await connect()
  await expect.poll(() => browserTab(browserId)?.reviewStateJson).toContain('Of a page')
  // The comment is on the page alone: no prompt still holds it, and no error was shown.
  expect([promptQueue.getState().items, toasts]).toEqual([[], []])
})

test('what cannot be reviewed is told, and nothing of it is shown', async () => {
  const { request, write, toasts, count, home } = await openPageWithAgent()
  // Names a workspace that does not exist, so no file may be opened for it.
  tell({ kind: 'fileOpenRequested', workspaceId: crypto.randomUUID(), path: home, paneId: '' })
  expect(count('openFile')).toBe(0)
  await write('image', '\0')
  // 5 MiB of spaces are text, but above the limit of 4 MiB that the message names.
  await write('large', ' '.repeat(5 * MIB))
  const requests = [['image'], ['large'], ['gone']]
  // Each request waits for its own message, so their order is certain. The file 'gone' is never
  // written.
  for (const [index, names] of requests.entries()) {
    request('Title', ...names)
    await expect.poll(() => toasts.length).toBe(index + 1)
  }
  expect(toasts).toEqual([
    'Could not open change review: The change review does not contain any text files.',
    'Could not open change review: large exceeds the 4 MiB change-review limit.',
    expect.stringContaining('No such file or directory'),
  ])
  expect(changeReviews.getState().sessions).toEqual([])
})

test('a review has a tab in every workspace, and the keys pass over it in the others', async () => {
  const { request, write, workspaceId } = await openPageWithAgent()
  await write('a', 'a')
  request('Title', 'a')
  await expect.poll(() => changeReviews.getState().sessions).toHaveLength(1)
  const key = changeReviewKey(session().id)
  // The new workspace becomes the selected one, so the review now belongs to another than the one
  // shown.
  await submitNewWorkspace('other', '/tmp')
  expect(viewTabOrder(shell.getState())).toContain(key)
  expect(viewTabsOfWorkspace(shell.getState())).not.toContain(key)
  showCoveringView(key)
  // Showing the review leads back to the workspace that it was made for.
  expect([shell.getState().selectedWorkspaceId, coveringKey(shell.getState())]).toEqual([workspaceId, key])
  selectWorkspace(shell.getState().snapshot!.workspaces[1]!.id)
  expect(coveringKey(shell.getState())).toBeNull()
})

test('a page whose reviews go to an agent opens again while that lives, and by itself when it has gone', async () => {
  const { agent, state, paneId } = await openPageWithAgent()
  const id = openBrowserView('http://localhost:1/')!
  const { id: reviewAgentId } = findPaneInSnapshot(shell.getState().snapshot, paneId)!.pane.agent!
  changeBrowserTab(id, { reviewAgentPaneId: paneId, reviewAgentId })
  // An entry as the list would give it. Opening and disconnecting use only its id, kind and open
  // flag, so the texts may be empty.
  const closed = { id, kind: 'browser' as const, title: '', detail: '', open: false }
  const review = new BrowserReview(id, new TabPage(id))
  review.type({ comment: 'Typed just before' })
  closeBrowserTab(id)
  expect(browserTab(id)).toBeUndefined()
  // As its pane does when it goes.
  review.save()
  focusPane(paneId)
  openReviewConnection(paneId, closed)
  expect(browserTab(id)?.reviewStateJson).toContain('Typed just before')
  expect(browserTab(id)?.reviewDisconnectedAgentKind).toBeNull()
  expect(shell.getState().frontView).toEqual({ kind: 'leaf', leafId: id })

  closeBrowserTab(id)
  // Disconnecting a closed page opens it again without an agent. Null tells this from a missing
  // tab, which would give undefined.
  disconnectReviewConnection(paneId, closed)
  expect(browserTab(id)?.reviewAgentPaneId).toBeNull()
  changeBrowserTab(id, { reviewAgentPaneId: paneId, reviewAgentId })
  closeBrowserTab(id)
  await expect.poll(areBrowserTabsSaved).toBe(true)
  // The closed page still has a comment, so the end of its agent brings it back, marked with the
  // kind of agent it had.
  agent.exit()
  await expect.poll(state).toBe('EXITED')
  // Nothing else would lead to its comment.
  await expect.poll(() => browserTab(id)?.reviewDisconnectedAgentKind).toBe('codex')
  changeBrowserTab(id, { reviewStateJson: JSON.stringify({ ...EMPTY_REVIEW, comment: 'Half a th' }) })
  // Closing the leaf asks first when there are unsent words, while closeBrowserTab below does not
  // ask.
  const closing = closeLeaf(id)
  await expect.poll(() => openConfirmation.current()?.question).toBe('Discard unsaved changes?')
  answerConfirmation(false)
  await closing
  expect(browserTab(id)).toBeDefined()
  closeBrowserTab(id)
  // With the agent gone, the entry no longer leads to a page.
  openReviewConnection(paneId, closed)
  expect(browserTab(id)).toBeUndefined()
})

test('a closed terminal opens again with each of its arguments, for the agent that had asked for it', async () => {
  const { agent, state, quilfen, workspaceId, sessionTabId, paneId, toasts } = await openPageWithAgent()
  const gone = crypto.randomUUID()
  // Another machine may be a copy of this one.
  const elsewhere = { machineId: 'elsewhere', reviewPaneId: gone } as TerminalReviewConnection
  // Stands first in the list and has the same pane id as the terminal below, so a lookup by pane
  // alone would find the wrong one.
  terminalReviews.setState({ connections: [elsewhere] })
  // The pane it names does not exist, so the connection counts as closed from the start.
  tell({
    kind: 'terminalReviewRequested',
    workspaceId,
    ownerSessionTabId: sessionTabId,
    ownerPaneId: paneId,
    reviewSessionTabId: gone,
    reviewPaneId: gone,
    initialExecutable: 'printf',
    initialArguments: ['[%s]', '', "it's", 'c'],
    initialShellScript: '',
  })
  const connection = () => terminalReviews.getState().connections.at(-1)!
  const shown = { id: connection().id, kind: 'terminal' as const, title: '', detail: '', open: false }
  openReviewConnection(paneId, shown)
  // Reopening starts a new terminal and puts its pane into the same connection.
  await expect.poll(() => connection().reviewPaneId).not.toBe(gone)
  const { reviewPaneId } = connection()
  const screen = async () => {
    const { grid } = (await quilfen.subscribeTerminal(reviewPaneId))!
    return grid.lines.flatMap(({ runs }) => runs.map(({ text }) => text)).join('')
  }
  // printf repeats its format for each argument, so '', "it's" and 'c' give three pairs of
  // brackets. A lost empty argument or a badly quoted apostrophe would show here.
  await expect.poll(screen).toContain("[][it's][c]")
  expect(promptQueue.getState().items[0]!.payload).toContain(
    `Terminal pane: ${reviewPaneId}\nCommand: "printf`,
  )

  agent.exit()
  await expect.poll(state).toBe('EXITED')
  // The connection stays when its agent exits, and its pane is only noted as disconnected.
  expect(terminalReviews.getState().disconnectedPaneIds).toEqual([reviewPaneId])
  tell({
    kind: 'browserReviewRequested',
    workspaceId,
    sessionTabId,
    paneId,
    browserId: gone,
    url: '',
    openNew: true,
  })
  await expect
    .poll(() => toasts)
    .toEqual(['Could not open browser review: The browser review target is no longer available.'])
  disconnectReviewConnection(paneId, shown)
  // Only the connection of this machine is removed, though the other one once named the same pane.
  expect(terminalReviews.getState().connections).toEqual([elsewhere])
})
