/*
 * Runs documents through a page from `openPage`, from opening and saving to the journal, layouts
 * stored by another computer and closed workspaces. A test starts with `openProject`, acts through
 * the renderer's own functions, and compares the tabs (`shown`) and the stored layout (`stored`)
 * as short strings. Races are staged rather than timed: `holdAnswer` lets a request take effect
 * and keeps its answer back, so that a test can act in between. Page state and `quilfen` are
 * shared by all helpers of a test, so a hold has to be in place before the request it should
 * catch.
 */
import { spawnSync } from 'node:child_process'
import { existsSync, realpathSync, rmSync, symlinkSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import type { Quilfen } from '../../../bridges/quilfen'
import type { FileOperation } from '../../../domain/files/file-operations'
import { baseName } from '../../../domain/files/paths'
import type { ConnectionProfile } from '../../../domain/machines/connection-profile'
import { documentLeafId, type WorkbenchLayout } from '../../../domain/workbench/layout'
import { reconcileWorkbench } from '../../../domain/workbench/reconcile'
import { answerConfirmation, openConfirmation } from '../../model/dialogs/ask-to-confirm'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { diffBasePath } from '../../model/folders/repository'
import { splitFocusedPane } from '../../model/panes/split-pane'
import { commitSplitRatio } from '../../model/panes/split-ratios'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { currentTab, selectedWorkspace, tabsInScope, viewScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { stateReached } from '../../model/state/state-reached'
import { closeLeaf } from '../../model/views/close-views'
import { storedWorkbench } from '../../model/workbench/page-workbench'
import { openPage } from '../../testing/open-page'
import { loadWorktrees } from '../git/load-repository'
import { forgetServer } from '../machines/server-actions'
import { closeSessionTabWithConfirm } from '../workspaces/close-terminals'
import { closeWorkspaceWithConfirm } from '../workspaces/close-workspace'
import { createWorkspaceIn } from '../workspaces/new-workspace'
import { openTemporaryTerminal } from '../workspaces/temporary-terminal'
import { dropDocumentsOfMachine } from './closed-workspaces'
import {
  activeDocumentPath,
  addressOf,
  changeDocument,
  documentAt,
  shownDocuments,
  unsavedDocuments,
} from './documents-store'
import { applyFileOperationResults, guardFileOperations } from './file-operations'
import { catchUpWithFile, followFile } from './follow-file'
import { openDocument } from './open-document'
import { refreshDocument, reloadQuietly } from './reload-document'
import { areDocumentsRestored } from './restore-documents'
import { saveDocument } from './save-document'

/** A page with two workspaces, of which the first is shown, and the files a, b and c. */
async function openProject() {
  const page = await openPage()
  const path = (name: string) => `${page.home}/${name}`
  // Taken before a test swaps members of `quilfen`, so `write` and `read` below keep working while
  // an answer is held back or a request is made to fail.
  const { saveFile, openFile } = page.quilfen
  const write = async (name: string, text: string) => {
    const content = new TextEncoder().encode(text)
    // The first call is made for its token, and the second hands that in. This way the text
    // replaces whatever the file holds, without the test knowing its revision, as another program
    // would do it.
    const { confirmationToken } = await saveFile(path(name), 'none', content)
    await saveFile(path(name), 'none', content, confirmationToken)
  }
  for (const name of ['a', 'b', 'c']) await write(name, name)
  const first = await quilfen.createWorkspace(page.home, 'First')
  await refreshSnapshot()
  // The snapshot has to know the workspace before it is selected. The second one is created
  // afterwards and not entered, so the first stays in view.
  await enter(first.id)
  const second = await quilfen.createWorkspace('/tmp', 'Second')
  await refreshSnapshot()
  return {
    ...page,
    first,
    second,
    path,
    write,
    read: async (name: string) => new TextDecoder().decode((await openFile(path(name))).content),
    // Stands for the editor: it changes the text and marks it unsaved. The address is made at the
    // moment of the call, so this reaches the workspace that is shown then, and it does nothing
    // for a file that is not open there.
    type: (name: string, text: string) => changeDocument(addressOf(path(name)), { text, dirty: true }),
  }
}

async function enter(workspaceId: string): Promise<void> {
  selectWorkspace(workspaceId)
  // Without this wait a test could look at the tabs while stored documents or journal texts are
  // still on their way.
  await stateReached(areDocumentsRestored)
}

/** The open documents: the one in front in capitals, with "*" for unsaved text. */
function shown(): string {
  const state = shell.getState()
  // Keeps the order of the tabs. With a and c open, c in front and unsaved, the result is "a C*";
  // with nothing open it is an empty string.
  const names = shownDocuments(state).map(({ file: { logicalPath: path }, dirty }) => {
    const name = path === activeDocumentPath(state) ? baseName(path).toUpperCase() : baseName(path)
    return dirty ? `${name}*` : name
  })
  return names.join(' ')
}

/**
 * Names the documents of the layout that the page has stored, which can lag behind the open ones;
 * tests therefore poll it. Without a stored layout it gives an empty string.
 */
function stored(): string {
  const items = storedWorkbench(shell.getState()).layout?.items ?? []
  return items.flatMap(item => (item.kind === 'document' ? baseName(item.path) : [])).join(' ')
}

/** Lets the next request of a kind run, and holds its answer back. Ends with the way to release it. */
function holdAnswer(member: 'openFile' | 'saveFile' | 'saveWorkbenchView'): Promise<() => void> {
  const ask = quilfen[member] as (...words: unknown[]) => Promise<unknown>
  // Two promises are nested here. The outer one ends when the answer has arrived, and hands out
  // the function that ends the inner one, for which the caller of the request is waiting. So a
  // test that has awaited the hold knows that the service has already done its part.
  return new Promise(held => {
    const holding = async (...words: unknown[]) => {
      // The member is put back before the request is made, so just one request is held. A test can
      // then set up another hold while the first is still in force.
      Object.assign(quilfen, { [member]: ask })
      const answer = await ask(...words)
      await new Promise<void>(release => held(release))
      return answer
    }
    Object.assign(quilfen, { [member]: holding })
  })
}

async function answer(isYes: boolean): Promise<string> {
  // Callers start this together with the action that asks, in one `Promise.all`: the action does
  // not end before it has its answer. The returned text shows which question was answered.
  await expect.poll(() => openConfirmation.current()).not.toBeNull()
  const { question } = openConfirmation.current()!
  answerConfirmation(isYes)
  return question
}

/** Stores the shown workspace's layout with these documents, as another computer would. */
async function arrange(other: Quilfen, paths: string[], workspaceId = shell.getState().selectedWorkspaceId) {
  // A copy of the state with another selection is enough to read the layout of a workspace that is
  // not shown; the window itself does not change.
  const state = { ...shell.getState(), selectedWorkspaceId: workspaceId }
  const { revision } = storedWorkbench(state)
  const items: WorkbenchLayout['items'] = paths.map(path => ({
    kind: 'document',
    id: documentLeafId(path),
    path,
  }))
  // Starts from no layout at all, so the result holds the workspace's terminal tabs and exactly
  // the given documents, in their order.
  const layoutJson = JSON.stringify(reconcileWorkbench(null, tabsInScope(state), items))
  // The revision goes along as the one this layout builds on. The refresh afterwards is what makes
  // this page see the change.
  await other.saveWorkbenchView(state.snapshot!.serviceId, { workspaceId, revision, layoutJson }, revision)
  await refreshSnapshot()
}

test('a file opens once, the newest wish wins, and a preview gives its place to the next', async () => {
  const { path, first, second, count, toasts } = await openProject()
  // All three start before any has ended, so the last one wins. The two for a share one read,
  // which makes two reads with the one for the missing file, and an overtaken failure shows no
  // toast.
  const opens = ['missing', 'a', 'a'].map(name => openDocument(path(name)))
  expect(await Promise.all(opens)).toEqual([false, false, true])
  expect([count('openFile'), toasts]).toEqual([2, []])

  await openDocument(path('b'), { preview: true })
  // The ids of the groups tell a tab that was replaced in its place from one that was closed and
  // opened anew: the result would read "a C" either way.
  const groupIds = () => shell.getState().workbenchLayout.groups.map(({ id }) => id)
  const before = groupIds()
  const opening = openDocument(path('c'), { preview: true })
  // Another file gets its new name meanwhile.
  const rename = { kind: 'move', path: path('x'), destination: path('y') } as const
  applyFileOperationResults('local', [{ operation: rename }])
  await opening
  expect([shown(), groupIds()]).toEqual(['a C', before])

  const overtaken = openDocument(path('b'))
  // Changing the workspace overtakes the opening too. It ends with false, and b turns up in
  // neither workspace.
  await enter(second.id)
  expect([await overtaken, shown()]).toEqual([false, ''])
  // The file is already open in the first workspace, so the window goes back there instead of
  // opening it a second time in the one that is shown.
  await openDocument(path('a'))
  expect([shell.getState().selectedWorkspaceId, shown()]).toEqual([first.id, 'A c'])
})

test('a file opens once, also by a name that its disk spells in another way, or through a linked folder', async () => {
  const { path, write, type, toasts } = await openProject()
  // The two names differ in their first letter's case, and the first writes its umlaut as a plain
  // U followed by a combining mark. Compared as strings, they are different paths.
  const [onDisk, typed] = ['U\u0308bung', 'übung']
  await write(onDisk, 'a')
  // A Mac finds the file by both names, and tells the first as where it really is.
  if (!existsSync(path(typed))) symlinkSync(onDisk, path(typed))
  await openDocument(path(onDisk))
  // Unsaved text shows whether a later opening reuses the document: a second one, or one read
  // again, would not carry the "*" in the result.
  type(onDisk, 'typed')
  expect(await openDocument(path(typed), { location: { line: 1, column: 1 } })).toBe(true)
  // The folder link leads back to the folder it is in, so the same file has one more path.
  symlinkSync('.', path('linked'))
  await openDocument(path(`linked/${onDisk}`))
  expect([shown(), toasts]).toEqual([`${onDisk.toUpperCase()}*`, []])
})

test('a file of a repository behind a link opens once, also by the name that programs print', async () => {
  const { path, write, type } = await openProject()
  spawnSync('git', ['init', path('disk')])
  symlinkSync('disk', path('link'))
  await write('disk/a', 'a')
  const { id } = await createWorkspaceIn(path('link'))
  await enter(id)
  await loadWorktrees()
  // This path starts from the folder that the repository reports. The document has to end up under
  // the workspace's own spelling, link/a, since tabs and addresses are compared by path.
  await openDocument(`${diffBasePath(shell.getState())}/a`)
  expect(activeDocumentPath(shell.getState())).toBe(path('link/a'))
  type('link/a', 'typed')
  // The real path has to find the document that is open as link/a, with its typed text, and not
  // add a second tab.
  await openDocument(path('disk/a'))
  expect(shown()).toBe('A*')
})

test("the page's own layout, answered late, neither closes nor reopens anything", async () => {
  const { path, type, toasts } = await openProject()
  await openDocument(path('a'))
  await expect.poll(stored).toBe('a')
  // Set up once the layout with a is stored, so that it catches a save caused by the steps below.
  const holding = holdAnswer('saveWorkbenchView')
  await openDocument(path('b'))
  await openDocument(path('c'))
  type('c', 'typed')
  await closeLeaf(documentLeafId(path('b')))
  const release = await holding
  // This brings the page a layout of its own while the answer to that save is still held. By now b
  // is closed and c has unsaved text, so taking the layout for someone else's could bring b back
  // or close c.
  await refreshSnapshot()
  release()
  await expect.poll(stored).toBe('a c')
  expect([shown(), toasts]).toEqual(['a C*', []])
})

test("documents follow another computer's layout, but unsaved text holds it up", async () => {
  const { path, type, toasts, anotherComputer } = await openProject()
  const other = (await anotherComputer()).quilfen
  await openDocument(path('a'))
  await expect.poll(stored).toBe('a')
  // The missing file gets a toast but no tab, and it drops out of the stored layout as well.
  // Emptying the toasts with `splice` lets the later counts start from zero.
  await arrange(other, ['b', 'missing', 'c'].map(path))
  await expect.poll(stored).toBe('b c')
  expect([shown(), toasts.splice(0)]).toEqual(['b c', [expect.stringContaining('1 file is missing')]])

  type('b', 'typed')
  // The other computer's layout has neither b nor c. Because b is unsaved, both stay, and a is not
  // opened yet, although the stored layout already names it alone.
  await arrange(other, ['a'].map(path))
  expect([shown(), stored(), toasts]).toEqual([
    'b* c',
    'a',
    [expect.stringContaining('closed in another window')],
  ])
  await splitFocusedPane('RIGHT')
  const root = () => currentTab(shell.getState())!.root!
  // A ratio inside a terminal tab is stored even while the documents' layout is held up, so it
  // brings no further toast. A ratio that belongs to no pane, as below, does bring one.
  await commitSplitRatio(root().id, 0.3)
  await expect.poll(() => root().branch?.ratio).toBe(0.3)
  expect(toasts).toHaveLength(1)
  await commitSplitRatio('beside a document', 0.3)
  expect(toasts).toHaveLength(2)
  // Saving b ends the hold-up. The other layout then applies: a opens and the clean c goes, while
  // b keeps its tab.
  await saveDocument(addressOf(path('b')))
  await expect.poll(stored).toBe('a b')
})

test('no slow save or reload loses a letter, and nothing is overwritten unasked', async () => {
  const { path, type, read, write } = await openProject()
  await openDocument(path('a'))
  const address = addressOf(path('a'))
  // Starts a slow action, waits until its answer is held, acts meanwhile and lets go. The result
  // lists the text, whether it is unsaved, whether a version from outside is noted, and what the
  // disk holds.
  const during = async (
    member: 'openFile' | 'saveFile',
    slow: typeof saveDocument,
    meanwhile: () => unknown,
  ) => {
    const holding = holdAnswer(member)
    const running = slow(address)
    const release = await holding
    await meanwhile()
    release()
    await running
    const { text, dirty, outsideVersion } = documentAt(address)!
    return [text, dirty, outsideVersion !== undefined, await read('a')]
  }

  type('a', '1')
  // The save carries "1" while "12" is typed. Its late answer must not mark the newer text as
  // saved, so the document stays unsaved and the disk has "1".
  expect(await during('saveFile', saveDocument, () => type('a', '12'))).toEqual(['12', true, false, '1'])
  // The other way round: the held read has seen "1", and the save puts "12" on the disk before the
  // answer arrives. Taking that old answer would undo the save in the editor.
  expect(await during('openFile', reloadQuietly, () => saveDocument(address))).toEqual([
    '12',
    false,
    false,
    '12',
  ])
  type('a', '13')
  const saves: Promise<void>[] = []
  await during('saveFile', saveDocument, () => {
    type('a', '14')
    // Two more saves are asked for while one is running. They are collected rather than awaited
    // here, as they may depend on the held answer, which is released after this step.
    saves.push(saveDocument(address), saveDocument(address))
  })
  await Promise.all(saves)
  expect([shown(), await read('a')]).toEqual(['A', '14'])
  await write('a', 'agent')
  // The read brings "agent" after the user has typed "123". The typed text stays, and the version
  // from outside is noted beside it, which is why the next save has to ask.
  expect(await during('openFile', refreshDocument, () => type('a', '123'))).toEqual([
    '123',
    true,
    true,
    'agent',
  ])

  // One answer has to do for both saves. If each asked its own question, the second would be left
  // without an answer and the test would not end.
  await Promise.all([saveDocument(address), saveDocument(address), answer(false)])
  expect([shown(), await read('a')]).toEqual(['A*', 'agent'])
  await Promise.all([saveDocument(address), answer(true)])
  expect([shown(), await read('a')]).toEqual(['A', '123'])

  // A save has arrived, and its answer has not.
  type('a', '1234')
  // The disk gets the text that is in the editor, so the reload finds nothing to settle: the
  // document becomes clean and notes no version from outside.
  await write('a', '1234')
  await reloadQuietly(address)
  expect([shown(), documentAt(address)?.outsideVersion]).toEqual(['A', undefined])
  const { saveFile, openFile } = quilfen
  // One that has not arrived when the line breaks is made again over the next.
  quilfen.saveFile = async () => {
    quilfen.saveFile = saveFile
    shell.setState({ connectionState: 'reconnecting' })
    // The timer runs after the error has been thrown, so the save meets a broken line first and a
    // restored one later. It has to wait for that and try again by itself, as the test calls it
    // once.
    setTimeout(() => shell.setState({ connectionState: 'connected' }))
    throw new Error('The connection closed before the machine had answered.')
  }
  type('a', '1235')
  await saveDocument(address)
  expect([shown(), await read('a')]).toEqual(['A', '1235'])
  // A save without an answer is not another's, also when its user has typed on.
  quilfen.saveFile = async (...words) => {
    quilfen.saveFile = saveFile
    // The text reaches the disk, and just the answer is lost. The page then finds a changed
    // revision which is its own doing; a question about it would stay open here, as nobody
    // answers.
    await saveFile(...words)
    throw new Error('The connection closed before the machine had answered.')
  }
  type('a', '12345')
  await saveDocument(address)
  // They try again before the line is back, and as soon as it is.
  const refuse = async () => {
    throw new Error('No Machine is connected for this window.')
  }
  // Reads fail along with saves, so the page cannot find out what became of its save. The call
  // still ends, and "123456" stays in the editor for the next attempt.
  Object.assign(quilfen, { saveFile: refuse, openFile: refuse })
  type('a', '123456')
  await saveDocument(address)
  Object.assign(quilfen, { saveFile, openFile })
  // By then the file is read again anyway, which takes its time.
  let otherRead: Promise<() => void>
  // The hold is on a read, as this save looks at the file again before it writes. While it waits,
  // a second read is started and held too, and the request for a snapshot gives that one time to
  // get under way.
  await during('openFile', saveDocument, async () => {
    otherRead = holdAnswer('openFile')
    void catchUpWithFile(address)
    await quilfen.getSnapshot()
  })
  // Released after the save has ended, which shows that the save does not wait for the second
  // read. It is not awaited, because the hold ends when some read comes along, and that may be
  // later.
  void otherRead!.then(release => release())
  expect([shown(), await read('a')]).toEqual(['A', '123456'])

  // That is 16,777,217 characters, more than a save accepts. The refusal is kept on the document
  // as its error, and the text stays unsaved.
  type('a', 'x'.repeat(2 ** 24 + 1))
  await saveDocument(address)
  expect(documentAt(address)).toMatchObject({ dirty: true, error: 'Invalid file content.' })
  // As when a drive comes back with the file as it was.
  await catchUpWithFile(address, documentAt(address)!.file.revision)
  expect(documentAt(address)).toMatchObject({ dirty: true, error: undefined })
  // Reading the file again would discard unsaved text, so it asks first. After the yes, the last
  // saved text is back and the error is gone.
  await Promise.all([refreshDocument(address), answer(true)])
  expect(documentAt(address)).toMatchObject({
    text: '123456',
    dirty: false,
    error: undefined,
    status: 'refreshed',
  })

  // A save without an answer, whose text others then change, and bring back while the user types.
  changeDocument(address, { sentContents: [new TextEncoder().encode('sent')] })
  await write('a', 'agent')
  // The document is clean here, so it takes over "agent". From then on "sent" no longer counts as
  // the page's own, and its return under typed text is noted as a version from outside.
  await reloadQuietly(address)
  type('a', 'typed')
  await write('a', 'sent')
  await reloadQuietly(address)
  expect(documentAt(address)?.outsideVersion).toBeDefined()
})

test('text reaches another file than the opened one only after a question that names it', async () => {
  const { home, path, type, read, write } = await openProject()
  const link = (name: string, target: string) => {
    rmSync(path(name), { force: true })
    symlinkSync(target, path(name))
  }
  const save = async (name: string, text: string, isAgreed = false) => {
    type(name, text)
    let hasEnded = false
    const saving = saveDocument(addressOf(path(name))).finally(() => (hasEnded = true))
    // Ends in both cases, with a question or without one, so a save that asks nothing does not
    // stall the helper. An undefined title then means that no question came.
    await expect.poll(() => hasEnded || openConfirmation.current() !== null).toBe(true)
    const title = openConfirmation.current()?.title
    answerConfirmation(isAgreed)
    await saving
    return title
  }
  // A chain: linked leads to link, and link to b.
  link('link', 'b')
  link('linked', 'link')
  // The same text as in a. With b set to "a" further down too, a file's text cannot tell these
  // three apart, so the question has to come from where the path leads.
  await write('c', 'a')
  for (const name of ['linked', 'a', 'c']) await openDocument(path(name))
  expect(await save('linked', 'through links')).toBeUndefined()
  await write('b', 'agent')
  await reloadQuietly(addressOf(path('linked')))
  expect([await save('linked', 'a'), await read('b')]).toEqual([undefined, 'a'])

  // The question names the real place, and the home folder itself may be reached through a link.
  const real = realpathSync(home)
  // The document a is unsaved when its path turns into a link, and c is still clean. Both have to
  // ask, and the no leaves b as it was.
  type('a', 'typed')
  for (const name of ['a', 'c']) {
    link(name, 'linked')
    await reloadQuietly(addressOf(path(name)))
    expect([await save(name, 'typed'), await read('b')]).toEqual([`${name} → ${real}/b`, 'a'])
  }
  link('a', 'hop')
  link('hop', 'missing')
  // The chain ends at a file that does not exist. The question names that end all the same, and
  // after the no the file is not created.
  expect([await save('a', 'typed'), existsSync(path('missing'))]).toEqual([`a → ${real}/missing`, false])
  expect([await save('c', 'agreed', true), await read('b')]).toEqual([`c → ${real}/b`, 'agreed'])
  await reloadQuietly(addressOf(path('c')))
  // Once the user has agreed and the document has been read again, b is the file it belongs to,
  // and the next save goes there without asking.
  expect([await save('c', 'again'), await read('b')]).toEqual([undefined, 'again'])
})

test('a text that is being saved closes without a question, and one that comes late takes no answer from another', async () => {
  const { path, type, read, write, second } = await openProject()
  const saveSlowly = async (name: string) => {
    const holding = holdAnswer('saveFile')
    const saving = saveDocument(addressOf(path(name)))
    // The running save is returned inside an array. Returned by itself, the async function would
    // wait for it to end, which it cannot do while its answer is held.
    return [saving, await holding] as const
  }
  await openDocument(path('a'))
  type('a', 'saved')
  const [saving, release] = await saveSlowly('a')
  // Started while the save is still held. Nobody answers a question here, so the closing has to
  // wait for the save and then find nothing unsaved.
  const closing = closeLeaf(documentLeafId(path('a')))
  release()
  await Promise.all([saving, closing])
  expect([shown(), await read('a')]).toEqual(['', 'saved'])

  await openDocument(path('b'))
  type('b', 'own')
  // The file changes behind the typed text, so the answer held below leads to a question about
  // overwriting once it is released.
  await write('b', 'agent')
  const [savingLate, releaseLate] = await saveSlowly('b')
  const closingOther = closeWorkspaceWithConfirm(second)
  // The question about the workspace has to be open before the save goes on, or the order of the
  // two would be left to chance.
  await expect.poll(() => openConfirmation.current()?.title).toBe('Close Second')
  releaseLate()
  // A round trip to the service gives the late question time to push in. The no must still reach
  // the workspace's question and the yes the one about overwriting.
  await quilfen.getSnapshot()
  expect(await answer(false)).toContain('Close Second')
  expect(await answer(true)).toBe('The file changed on the service. Overwrite the newer revision?')
  await Promise.all([savingLate, closingOther])
  expect([shown(), await read('b')]).toEqual(['B', 'own'])
})

test('a file that is written all the time still shows, and does not hold up the journal', async () => {
  const { path, type, write } = await openProject()
  for (const name of ['b', 'a']) await openDocument(path(name))
  const address = addressOf(path('a'))
  await write('a', 'first')
  const holding = holdAnswer('openFile')
  onTestFinished(followFile(address))
  const release = await holding
  // The first hold has put the member back by now, so this one catches the read that follows. It
  // has to be in place before the release below.
  const holdingNext = holdAnswer('openFile')
  // Subscribed before the write, as the event could otherwise pass unheard.
  const told = new Promise(resolve =>
    onTestFinished(subscribeServiceEvent(event => event.kind === 'fileChanged' && resolve(event))),
  )
  await Promise.all([write('a', 'second'), told])
  // The page already knows of a newer change when this first answer arrives. It has to show
  // "first" all the same: a file that changes faster than it is read would otherwise not show at
  // all.
  release()
  const releaseNext = await holdingNext
  expect(documentAt(address)?.text).toBe('first')
  releaseNext()

  type('b', 'typed')
  await expect
    .poll(async () => {
      // Each round reads a again while the journal is due to take the text of b. If a reload put
      // the journal off, the text would not get there.
      await reloadQuietly(address)
      return quilfen.takeDocumentRecoveries(address.scope, [])
    })
    .toMatchObject([{ text: 'typed' }])
})

test('unsaved text outlives a workspace that is closed elsewhere', async () => {
  const { path, first, second, type, read, anotherComputer } = await openProject()
  const other = (await anotherComputer()).quilfen
  for (const name of ['a', 'b']) await openDocument(path(name))
  type('a', 'typed')
  // The first workspace is out of view when it is closed elsewhere, so its documents have to be
  // found by their scope.
  await enter(second.id)
  await other.closeWorkspace(first.id, (await other.prepareCloseWorkspace(first.id)).token)
  // The unsaved a moves to the workspace that is shown, without coming to the front, and the clean
  // b is dropped. From here on `addressOf` finds a in the second workspace.
  await expect.poll(shown).toBe('a*')
  await saveDocument(addressOf(path('a')))
  expect([await read('a'), await openDocument(path('b'))]).toEqual(['typed', true])
})

test('unsaved text among the temporary tabs comes along when the last of them closes', async () => {
  const { path, type } = await openProject()
  await openTemporaryTerminal()
  await stateReached(areDocumentsRestored)
  // A workspace of null stands for the temporary tabs, which keep documents of their own.
  for (const name of ['a', 'b']) await openDocument(path(name), { workspaceId: null })
  type('a', 'typed')
  expect([shell.getState().selectedWorkspaceId, shown()]).toEqual([null, 'a* B'])
  // With its last tab gone, that place can no longer be shown. The unsaved a therefore turns up in
  // the workspace selected next, and the clean b does not.
  await closeSessionTabWithConfirm(shell.getState().snapshot!.temporaryTabs[0]!.id)
  selectWorkspace(shell.getState().snapshot!.workspaces[0]!.id)
  await expect.poll(shown).toBe('a*')
})

test('text that a crash has left in a workspace is not lost with it', async () => {
  const { path, second, anotherComputer } = await openProject()
  const scope = `local:${second.id}`
  // Goes straight into the journal. The second workspace has not been shown, so this page has no
  // open document for the text, and the question about closing has to learn of it from the
  // journal.
  await quilfen.saveDocumentRecovery({
    scope,
    path: path('a'),
    text: 'left',
    baseRevision: 'old',
    recordedAt: 1,
  })
  const [question] = await Promise.all([answer(false), closeWorkspaceWithConfirm(second)])
  expect(question).toContain('Unsaved file changes in this workspace will also be discarded.')

  const other = (await anotherComputer()).quilfen
  // A closing elsewhere does not wait for this window's answer. The text from the journal then
  // opens in the workspace that is shown, in front, as nothing else is open there.
  await other.closeWorkspace(second.id, (await other.prepareCloseWorkspace(second.id)).token)
  await expect.poll(shown).toBe('A*')
  expect(documentAt(addressOf(path('a')))?.text).toBe('left')
})

test('the journal knows what a save has made of a file, or after a crash others would seem to have changed it', async () => {
  const { path, type } = await openProject()
  await openDocument(path('a'))
  const address = addressOf(path('a'))
  const journal = () => quilfen.takeDocumentRecoveries(address.scope, [])
  type('a', '1')
  const holding = holdAnswer('saveFile')
  const saving = saveDocument(address)
  const release = await holding
  // While the save has no answer, its text stays in the journal, so a crash at this point would
  // not lose it.
  expect(await journal()).toMatchObject([{ text: '1' }])
  type('a', '12')
  release()
  await saving
  // The entry for "12" has to build on the revision that the save has made. With the one from
  // before it, the page's own save would look like a change by others after a restart.
  expect(await journal()).toMatchObject([{ text: '12', baseRevision: documentAt(address)!.file.revision }])
})

test('text that a crash has left stays when its file is typed into before it comes back', async () => {
  const { path, second, type } = await openProject()
  for (const name of ['a', 'b']) {
    const left = { text: 'left', baseRevision: 'old', recordedAt: 1 }
    await quilfen.saveDocumentRecovery({ ...left, scope: `local:${second.id}`, path: path(name) })
  }
  const holding = holdAnswer('openFile')
  // Selected without `enter`, which would wait for the restoring to end, and that is waiting for
  // the held answer.
  selectWorkspace(second.id)
  const release = await holding
  await openDocument(path('a'))
  type('a', 'typed')
  // The journal now has "typed" for a, while b keeps its entry. The older "left" for a is no
  // longer there, so the page itself has to hold on to it.
  await expect
    .poll(() => quilfen.takeDocumentRecoveries(`local:${second.id}`, []))
    .toMatchObject([{ text: 'typed' }, {}])
  release()
  await stateReached(areDocumentsRestored)
  const text = () => documentAt(addressOf(path('a')))?.text
  expect([shown(), text()]).toEqual(['A* b*', 'typed'])
  // Discarding "typed" lets go of the newer text alone. The one left by the crash then comes back,
  // instead of being lost with the tab.
  await Promise.all([closeLeaf(documentLeafId(path('a'))), answer(true)])
  await expect.poll(text).toBe('left')
})

test('whoever forgets a server is told what is unsaved there, and loses nothing else', async () => {
  const { path, type } = await openProject()
  await openDocument(path('a'))
  type('a', 'kept')
  const left = { text: 'left', baseRevision: 'old', recordedAt: 1 }
  await quilfen.saveDocumentRecovery({ ...left, scope: 'server:workspace', path: '/srv/notes.txt' })
  const [question] = await Promise.all([
    answer(false),
    forgetServer({ connectionId: 'server', displayName: 'Box' } as ConnectionProfile),
  ])
  // The pattern is tied to the end of the text, so notes.txt has to be the whole list. The unsaved
  // a belongs to this machine and must not be named.
  expect(question).toMatch(/Forget Box.*\n\nUnsaved changes there will be discarded: notes.txt$/)
  dropDocumentsOfMachine('server')
  expect(shown()).toBe('A*')
})

test('documents follow moves and removals, which are refused over unsaved text', async () => {
  const { home, path, type, read, toasts } = await openProject()
  for (const name of ['c', 'b', 'a']) await openDocument(path(name))
  type('b', 'typed')
  // A copy leaves the unsaved b where it is and is let through. Moving the whole home folder to
  // the trash is refused, as b lies inside it.
  expect(guardFileOperations([{ kind: 'copy', path: path('b'), destination: path('z') }])).toBe(true)
  expect(guardFileOperations([{ kind: 'trash', path: home }])).toBe(false)
  expect(toasts).toEqual([expect.stringContaining('Save or close unsaved files first')])

  const operations: FileOperation[] = [
    { kind: 'move', path: path('a'), destination: path('z') },
    { kind: 'delete', path: path('b') },
    { kind: 'delete', path: path('c') },
  ]
  // Just the move is carried out on the disk. The two deletions are told to the page as results,
  // which is enough to see what it does with its tabs.
  await quilfen.moveFile(path('a'), path('z'))
  type('a', 'during the move')
  applyFileOperationResults(
    'local',
    operations.map(operation => ({ operation })),
  )
  // The unsaved b stays although its file is reported as deleted, and the clean c goes. The tab of
  // a becomes z, together with the text typed between the move and its result.
  expect(shown()).toBe('b* Z*')
  await expect.poll(stored).toBe('b z')
  await reloadQuietly(addressOf(path('z')))
  await saveDocument(addressOf(path('z')))
  expect(await read('z')).toBe('during the move')

  const { groups } = shell.getState().workbenchLayout
  shell.setState({ connectionState: 'disconnected' })
  // The rename applies to the tab at once, even without a connection, and the layout is stored
  // when the line is back. The same group ids show that the tab kept its place.
  applyFileOperationResults('local', [
    { operation: { kind: 'move', path: path('b'), destination: path('y') } },
  ])
  shell.setState({ connectionState: 'connected' })
  await expect.poll(stored).toBe('y z')
  expect(shell.getState().workbenchLayout.groups.map(({ id }) => id)).toEqual(groups.map(({ id }) => id))
})

test("the journal gives text back, also of a file that is gone, and spares another window's", async () => {
  const { path, first, second, read, type, toasts } = await openProject()
  const scope = `local:${second.id}`
  const journal = async (of: string) =>
    (await quilfen.takeDocumentRecoveries(of, []))
      .map(entry => `${baseName(entry.path)}=${entry.text}`)
      .sort()
  const record = (of: string, name: string, text: string, baseRevision: string) =>
    quilfen.saveDocumentRecovery({ scope: of, path: path(name), text, baseRevision, recordedAt: 1 })
  // Three cases: a builds on the file's current revision, b has the text that is already on the
  // disk but an old revision, and gone has no file at all.
  await record(scope, 'a', 'unsaved', (await quilfen.openFile(path('a'))).revision)
  await record(scope, 'b', 'b', 'before the save')
  await record(scope, 'gone', 'orphan', 'old')
  // It is open there, and clean, before the journal has been read.
  await openDocument(path('a'), { workspaceId: second.id })
  await stateReached(areDocumentsRestored)
  // The text of a goes into the document that was opened clean. The entry for b says nothing new,
  // so b opens clean and leaves the journal, while gone opens with its text and an error.
  expect([shown(), await journal(scope)]).toEqual(['A* gone* b', ['a=unsaved', 'gone=orphan']])
  expect(documentAt(addressOf(path('gone')))?.error).toContain('was deleted')
  await Promise.all([saveDocument(addressOf(path('gone'))), answer(true)])
  expect([await read('gone'), await journal(scope)]).toEqual(['orphan', ['a=unsaved']])

  // This page has b open and clean, so the entry is not its own. Leaving the workspace writes
  // "newer" for a and must not clear b's entry along the way.
  await record(scope, 'b', 'another window', 'old')
  type('a', 'newer')
  await enter(first.id)
  expect(await journal(scope)).toEqual(['a=newer', 'b=another window'])

  await enter(second.id)
  expect(viewScope(shell.getState())).toBe(scope)
  const [question] = await Promise.all([
    answer(true),
    closeWorkspaceWithConfirm(selectedWorkspace(shell.getState())!),
  ])
  expect(question).toContain('Unsaved file changes in this workspace will also be discarded.')
  // After the yes, the entries of both windows are gone with the workspace, and nothing unsaved is
  // left open.
  expect([await journal(scope), unsavedDocuments(), toasts]).toEqual([[], [], []])
})

test('a document that cannot be read keeps its place, and its unsaved text', async () => {
  const { path, second, read, write, toasts, anotherComputer } = await openProject()
  await quilfen.createDirectory(path('folder'))
  // A folder cannot be read as a file, but it does exist, so it keeps its tab, unlike a file that
  // is missing. It also stays in the layout stored after a is closed.
  await arrange((await anotherComputer()).quilfen, ['a', 'folder'].map(path))
  await expect.poll(shown).toBe('a folder')
  await closeLeaf(documentLeafId(path('a')))
  await expect.poll(stored).toBe('folder')

  await write('b', '1\r\n')
  const { openFile } = quilfen
  const { revision: baseRevision } = await openFile(path('b'))
  const scope = `local:${second.id}`
  // The journal has plain line feeds, while the file ends its line with a carriage return and a
  // line feed.
  await quilfen.saveDocumentRecovery({ scope, path: path('b'), text: '1\n2\n', baseRevision, recordedAt: 1 })
  // With every read failing, the text from the journal still has to open. The document shows the
  // reason without its code.
  quilfen.openFile = () => Promise.reject(new Error('EMFILE: too many open files'))
  await enter(second.id)
  expect([shown(), documentAt(addressOf(path('b')))?.error]).toEqual(['B*', 'too many open files'])
  quilfen.openFile = openFile
  await reloadQuietly(addressOf(path('b')))
  // This read fails because the line breaks, which says nothing about the file. The document must
  // not get an error from it.
  quilfen.openFile = async () => {
    shell.setState({ connectionState: 'disconnected' })
    throw new Error('The connection closed.')
  }
  await reloadQuietly(addressOf(path('b')))
  expect(documentAt(addressOf(path('b')))?.error).toBeUndefined()
  shell.setState({ connectionState: 'connected' })
  quilfen.openFile = openFile
  await saveDocument(addressOf(path('b')))
  // The save puts the file's own line ends back: "1\n2\n" in the editor becomes "1\r\n2\r\n" on
  // the disk.
  expect([await read('b'), toasts]).toEqual(['1\r\n2\r\n', []])
})
