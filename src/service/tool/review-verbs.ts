/*
 * Lets an agent put changes, a terminal or a web page before the user for review. Each verb first
 * settles who asks: the pane must hold a present agent and its tab must belong to a workspace.
 * What the user is to see then goes out through the announcements or the browser reviews, and the
 * verb answers without waiting for comments. For changes, the text of places is first grouped by
 * file, checked for existence, type and size, and matched to worktrees, so a refused file stops
 * the whole review.
 */
import { relative, resolve } from 'node:path'
import { isAgentPresent } from '../../domain/agents/agent-state'
import { isTextType } from '../../domain/files/content-type'
import { parentFolderPath } from '../../domain/files/paths'
import { LARGEST_REVIEW, LARGEST_REVIEWED_FILE } from '../../domain/reviews/change-review'
import type {
  ChangeReviewRequest,
  ReviewedChange,
  ReviewedFile,
  TerminalReviewRequest,
} from '../../domain/service/service-event'
import type { OpenBrowserReview } from '../browser/browser-reviews'
import type { Announcements } from '../connections/announcements'
import { cleanPath } from '../files/clean-path'
import { lookAtFile } from '../files/documents/open-file'
import { requireFile } from '../files/require-file'
import { runGit } from '../git/run-git'
import { invalidArgument } from '../requests/failure'
import type { Layout } from '../workspaces/layout'
import type { paneVerbs } from './pane-verbs'
import type { ToolCaller } from './tool-callers'
import type { ToolHandlers } from './tool-verbs'

/** Such as "/home/me/project/src/greeting.ts:12-18 Greets by name". */
const PLACE_WITH_LINES = /^(.+?):(\d{1,9})(?:-(\d{1,9}))?(?:\s+(.*))?$/

/** How agents ask the user to look at something. The answers come from the window, as prompts. */
export function reviewVerbs(
  layout: Layout,
  announcements: Announcements,
  panes: Pick<ReturnType<typeof paneVerbs>, 'pane open' | 'pane type'>,
  openBrowserReview: OpenBrowserReview,
) {
  const requireAgent = (caller: ToolCaller) => {
    const pane = caller.requirePane()
    if (!pane.agent || !isAgentPresent(pane.agent.state))
      throw invalidArgument('Only an agent can ask for a review, since the answer goes to it.')
    const { id: sessionTabId, workspaceId } = layout.tabWith(pane.id)
    if (workspaceId === '')
      throw invalidArgument('Reviews open in a workspace, and this terminal is in none.')
    announcements.requireUser()
    return { workspaceId, sessionTabId, paneId: pane.id }
  }

  return {
    async 'review changes'({ title, files, summary = '' }, caller) {
      const place = requireAgent(caller)
      // A title is kept to one line: "Fix\n  greeting" becomes "Fix greeting", and one of blanks
      // alone becomes empty and is refused below.
      const line = title.replace(/\s+/g, ' ').trim()
      if (line === '' || files === '') throw invalidArgument('A review needs a title and files.')
      const changeReviewRequested: ChangeReviewRequest = {
        ...place,
        title: line,
        summary,
        files: await readPlaces(files),
      }
      // Reached only once readPlaces has accepted every file, since its failure leaves the verb
      // before anything is announced.
      announcements.tellUser({ changeReviewRequested })
      return 'The user sees the review as soon as they rest from typing. Their comments come later, as a prompt.'
    },

    async 'review terminal'({ command = '', folder }, caller) {
      const { workspaceId, sessionTabId, paneId } = requireAgent(caller)
      // Goes through the verb that agents call themselves, and its answer serves as the id of the
      // new pane, both for typing into it and for finding its tab.
      const reviewPaneId = await panes['pane open']({ folder }, caller)
      if (command !== '')
        await panes['pane type']({ pane: reviewPaneId, text: command, key: 'enter' }, caller)
      const terminalReviewRequested: TerminalReviewRequest = {
        workspaceId,
        ownerSessionTabId: sessionTabId,
        ownerPaneId: paneId,
        reviewSessionTabId: layout.tabWith(reviewPaneId).id,
        reviewPaneId,
        initialExecutable: '',
        initialArguments: [],
        initialShellScript: command,
      }
      announcements.tellUser({ terminalReviewRequested })
      return reviewPaneId
    },

    'review browser'({ url, new: openNew = false }, caller) {
      openBrowserReview(requireAgent(caller).paneId, url, openNew)
      return 'The user sees the page as soon as they rest from typing. Their comments come later, as a prompt.'
    },
  } satisfies Partial<ToolHandlers>
}

/** One line for each change. A file stands where its first one does. */
async function readPlaces(text: string): Promise<ReviewedFile[]> {
  const changesByPath = new Map<string, ReviewedChange[]>()
  for (const line of text.split('\n')) {
    const [, path = line, start, end = start, summary = ''] = PLACE_WITH_LINES.exec(line) ?? []
    const clean = cleanPath(path)
    const changes = changesByPath.get(clean) ?? []
    // Setting a key that is there already does not move it in a Map, which keeps files in the
    // order of their first lines.
    changesByPath.set(clean, changes)
    // Without a line number the file is still listed, with no changes of its own.
    if (start) changes.push({ startLine: Number(start), endLine: Number(end), summary })
  }
  // One after the other, so that the first file to fail in the order of the review is the one
  // reported.
  for (const path of changesByPath.keys()) await requireFile(path)
  await requireReviewable([...changesByPath.keys()])
  // Git is asked once for each folder, since a review can have hundreds of files.
  const folders = [...new Set([...changesByPath.keys()].map(parentFolderPath))]
  const worktrees = new Map(
    await Promise.all(folders.map(async folder => [folder, await worktreeOf(folder)] as const)),
  )
  return [...changesByPath].map(([path, changes]) => {
    // There is an entry for each file, since the folders were drawn from these same paths by the
    // same function.
    const worktreePath = worktrees.get(parentFolderPath(path))!
    return { worktreePath, relativePath: relative(worktreePath, path), changes }
  })
}

/** The window refuses what it cannot show, which only its user would see. */
async function requireReviewable(paths: string[]): Promise<void> {
  let size = 0
  let hasText = false
  for (const path of paths) {
    const found = await lookAtFile(path)
    // Files other than text count towards neither limit, but a review of nothing else is refused
    // below.
    if (!isTextType(found.contentType)) continue
    if (found.size > LARGEST_REVIEWED_FILE)
      throw invalidArgument(`${path} exceeds the 4 MiB change-review limit.`)
    hasText = true
    size += found.size
  }
  if (!hasText) throw invalidArgument('The change review does not contain any text files.')
  // Files that pass one by one can still be too much together: by the limits in these messages,
  // seven of 4 MiB make 28.
  if (size > LARGEST_REVIEW)
    throw invalidArgument('The change review exceeds the 24 MiB combined file limit.')
}

/** The folder itself when it lies in no repository. */
async function worktreeOf(folder: string): Promise<string> {
  // From "/p/src/lib" git prints "../../", which resolves to "/p". At the top of a worktree it
  // prints an empty line, and a failure gives an empty text, so both resolve to the folder itself.
  const wayUp = await runGit(folder, 'rev-parse', '--show-cdup').catch(() => '')
  return resolve(folder, wayUp.trim())
}
