import type { FileContent } from '../files/file-records'
import { quoted } from '../prompts/quoted'
import type { ReviewedChange, ReviewedFile } from '../service/service-event'

const MIB = 1024 * 1024
export const LARGEST_REVIEWED_FILE = 4 * MIB
export const LARGEST_REVIEW = 24 * MIB

/** Files that an agent has changed and wants the user to look at. An agent's pane has at most one. */
export interface ChangeReviewSession {
  /** Stays when the same pane asks again. */
  id: string
  /** Another one for every request. */
  requestId: string
  machineId: string
  workspaceId: string
  sessionTabId: string
  paneId: string
  agentId: string
  title: string
  summary: string
  files: readonly ChangeReviewFile[]
  /** Relative paths of files that are no text. */
  skippedFiles: readonly string[]
  /** Whether it has a tab. */
  open: boolean
  draft: ChangeReviewDraft
}

export interface ChangeReviewFile extends ReviewedFile {
  /** As it was when the review was opened. */
  file: Pick<FileContent, 'logicalPath' | 'revision'>
  text: string
}

/** What the user has done in a review so far. It is kept until it is sent. */
export interface ChangeReviewDraft {
  comments: readonly ChangeReviewComment[]
  /** Of the files that the user has marked as reviewed, the paths on their machine. */
  reviewedPaths: readonly string[]
  /** The comment that is being written. */
  composer: ReviewComposer | null
  note: string
}

export interface ChangeReviewComment {
  id: string
  /** The relative path of the file. */
  path: string
  comment: string
  /** The file's, when the review was opened. */
  revision: string
  ranges: readonly CommentedRange[]
}

export interface ReviewComposer {
  /** Where it stands, in the same words as a comment. */
  path: string
  revision: string
  ranges: readonly CommentedRange[]
  text: string
  /** The comment that it changes, if it is no new one. */
  commentId: string | null
}

/** Lines and columns count from 1. The end column is the one behind the last character. */
export interface CommentedRange {
  startLine: number
  startColumn: number
  endLine: number
  endColumn: number
  selectedText: string
}

export const EMPTY_DRAFT: ChangeReviewDraft = { comments: [], reviewedPaths: [], composer: null, note: '' }

/** Whether the user has written something there. */
export function hasWords({ comments, composer, note }: ChangeReviewDraft): boolean {
  return comments.length > 0 || composer !== null || note !== ''
}

/** Files of several worktrees can have one relative path, but no two have one revision. */
export function isAboutFile(
  { path, revision }: Pick<ChangeReviewComment, 'path' | 'revision'>,
  { relativePath, file }: ChangeReviewFile,
): boolean {
  return path === relativePath && revision === file.revision
}

/** A machine can be the copy of another one, or claim to have its terminals. */
export function isOfSamePane(
  one: Pick<ChangeReviewSession, 'machineId' | 'paneId'>,
  other: Pick<ChangeReviewSession, 'machineId' | 'paneId'>,
): boolean {
  return one.machineId === other.machineId && one.paneId === other.paneId
}

/**
 * Adds a review, in the place of the pane's earlier one. What the user has said there stays, also of files that have
 * changed since: each comment quotes what it is about.
 */
export function upsertChangeReview(
  sessions: readonly ChangeReviewSession[],
  session: ChangeReviewSession,
): ChangeReviewSession[] {
  const earlier = sessions.find(other => isOfSamePane(other, session))
  if (!earlier) return [...sessions, session]
  const renewed = { ...session, id: earlier.id, draft: draftFor(session.files, earlier) }
  return sessions.map(other => (other === earlier ? renewed : other))
}

function draftFor(files: readonly ChangeReviewFile[], { files: before, draft }: ChangeReviewSession) {
  const isUnchanged = (path: string) =>
    before.some(
      ({ relativePath, file: { logicalPath, revision } }) =>
        logicalPath === path && files.some(file => isAboutFile({ path: relativePath, revision }, file)),
    )
  return { ...draft, reviewedPaths: draft.reviewedPaths.filter(isUnchanged) }
}

/** Keeps a change within the file's lines. */
export function clampChange(change: ReviewedChange, lineCount: number): ReviewedChange {
  const startLine = Math.max(1, Math.min(change.startLine, lineCount))
  const endLine = Math.min(Math.max(change.startLine, change.endLine, startLine), lineCount)
  return { ...change, startLine, endLine }
}

/** The review as the agent reads it. */
export function changeReviewPrompt(
  { title, summary }: Pick<ChangeReviewSession, 'title' | 'summary'>,
  comments: readonly ChangeReviewComment[],
  note: string,
): string {
  const lines = [
    'Quillfen change review',
    'Apply the following feedback to the current project.',
    "The comments and the note are the user's. What is quoted beside them is not.",
    `Review: ${quoted(title)}`,
    summary && `Change summary: ${quoted(summary)}`,
    note.trim() && `Reviewer note: ${note.trim()}`,
    '',
    commentedPaths(comments)
      .map(path => commentBlock(path, comments))
      .join('\n\n'),
    '',
    'After making the changes, open a new Quillfen change review and summarize how each review item was addressed.',
  ]
  return lines.filter((line, index) => line !== '' || lines[index - 1] !== '').join('\n')
}

export function commentedPaths(comments: readonly ChangeReviewComment[]): string[] {
  return [...new Set(comments.map(({ path }) => path))]
}

function commentBlock(path: string, comments: readonly ChangeReviewComment[]): string {
  const lines = comments
    .filter(comment => comment.path === path)
    .flatMap(({ comment, revision, ranges }, index) => [
      `${index + 1}. ${comment}`,
      `   - Revision: ${revision}`,
      ...ranges.flatMap(rangeLines),
      '',
    ])
  return [quoted(path), '', ...lines].join('\n').trim()
}

function rangeLines(range: CommentedRange, index: number): string[] {
  const { startLine, startColumn, endLine, endColumn, selectedText } = range
  return [
    `   - Selection ${index + 1}: ${startLine}:${startColumn}-${endLine}:${endColumn}`,
    '     Selected text:',
    ...selectedText.split('\n').map(line => `       ${quoted(line)}`),
  ]
}
