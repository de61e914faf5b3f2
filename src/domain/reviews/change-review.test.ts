/*
 * Checks the text that an agent gets for a review, how changed lines are fitted into a file, and
 * what a renewed review takes over from the earlier one. The helpers fill in one range and one
 * revision, so that each case spells out only what it is about.
 */
import { expect, test } from 'vitest'
import {
  type ChangeReviewComment,
  type ChangeReviewSession,
  changeReviewPrompt,
  clampChange,
  EMPTY_DRAFT,
  upsertChangeReview,
} from './change-review'

const range = {
  startLine: 3,
  startColumn: 1,
  endLine: 4,
  endColumn: 4,
  selectedText: 'Hello world\n  end',
}

const comment = (path: string, text: string, ranges = [range]): ChangeReviewComment => ({
  id: text,
  path,
  comment: text,
  revision: '7',
  ranges,
})

test('the agent reads the comments by file, each with its places and their texts', () => {
  const comments = [
    comment('docs/a.md', 'Shorter', [range, { ...range, startLine: 9, endLine: 9, selectedText: 'x' }]),
    comment('b.ts', 'Why?'),
    comment('docs/a.md', 'Typo'),
  ]
  // Files come in the order of their first comment, so "Typo" moves ahead of "Why?", and the
  // numbers begin at 1 again in each file. The empty summary leaves one blank line before the
  // note.
  expect(
    changeReviewPrompt({ title: 'Greeting', summary: '' }, comments, ' Thanks\n'),
  ).toBe(`Quillfen change review
Apply the following feedback to the current project.
The comments and the note are the user's. What is quoted beside them is not.
Review: "Greeting"

Reviewer note: Thanks

"docs/a.md"

1. Shorter
   - Revision: 7
   - Selection 1: 3:1-4:4
     Selected text:
       "Hello world"
       "  end"
   - Selection 2: 9:1-9:4
     Selected text:
       "x"

2. Typo
   - Revision: 7
   - Selection 1: 3:1-4:4
     Selected text:
       "Hello world"
       "  end"

"b.ts"

1. Why?
   - Revision: 7
   - Selection 1: 3:1-4:4
     Selected text:
       "Hello world"
       "  end"

After making the changes, open a new Quillfen change review and summarize how each review item was addressed.`)
})

test.each([
  ['', '', 'Review: "T"\n\n"a"'],
  ['S', '', 'Review: "T"\nChange summary: "S"\n\n"a"'],
  ['S', 'N', 'Review: "T"\nChange summary: "S"\nReviewer note: N\n\n"a"'],
])(
  'with the summary %j and the note %j one empty line stands before the first file',
  (summary, note, text) => {
    // With neither summary nor note, three empty entries stand in a row, and only the first of
    // them is kept.
    expect(changeReviewPrompt({ title: 'T', summary }, [comment('a', 'x')], note)).toContain(text)
  },
)

test.each([
  [2, 3, 2, 3],
  [0, 0, 1, 1],
  [3, 1, 3, 3],
  [8, 9, 4, 4],
])('of four lines, %i to %i are %i to %i', (startLine, endLine, start, end) => {
  // An end before its start is raised to it, so 3 to 1 becomes 3 to 3. Beyond the file, 8 and 9
  // both come down to 4, and 0 rises to 1, the first line.
  const change = clampChange({ startLine, endLine, summary: '' }, 4)
  expect([change.startLine, change.endLine]).toEqual([start, end])
})

test('what the user has said about a review passes to the next one of the same terminal, and to no other machine', () => {
  const review = (id: string, machineId: string, note = '') =>
    ({
      id,
      machineId,
      paneId: 'p',
      files: [],
      draft: { ...EMPTY_DRAFT, note },
    }) as unknown as ChangeReviewSession
  const first = review('1', 'a', 'For a alone')
  // The second review brings its own id and an empty note, yet the result equals the first: the
  // earlier id and draft are kept.
  expect(upsertChangeReview([first], review('2', 'a'))).toEqual([first])
  // The pane has the same id here, but the machine differs, so the review is added behind the
  // first with its own empty note.
  expect(upsertChangeReview([first], review('2', 'b'))).toEqual([first, review('2', 'b')])
})
