/*
 * Shows one file read-only in an editor and lets the user comment on what is selected. The editor
 * reports selection, layout and scrolling; each time the selected ranges and their place on the
 * screen are measured and kept as state, from which the button and composer get their position.
 * The composer itself lives in the review's draft, so it can belong to another file than this one,
 * and then stands without a place beside the text. Marks are rebuilt when the file or the saved
 * comments change, not while the user types.
 */
import { EditorView } from '@codemirror/view'
import { MessageSquarePlus } from 'lucide-react'
import { type CSSProperties, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import {
  type ChangeReviewFile,
  type ChangeReviewSession,
  isAboutFile,
  type ReviewComposer,
} from '../../../../domain/reviews/change-review'
import type { ChangePlace } from '../../../../domain/reviews/change-steps'
import { closeWordGaps } from '../../../kit/editor/close-word-gaps'
import { CodeEditor } from '../../../kit/editor/code-editor'
import { moveCursorToLine, scrollEditorToLine } from '../../../kit/editor/editor-lines'
import { keepCodeOrder } from '../../../kit/editor/keep-code-order'
import { useTranslator } from '../../../kit/localization/use-translator'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { changeReviewMarks } from './change-review-decorations'
import { changeDraft } from './change-reviews'
import { type CodeSelection, selectedCode } from './code-selection'
import { CommentComposer } from './comment-composer'
import { hasNothingToLose } from './comments'

const BUTTON_ABOVE_TEXT = 36

interface ReviewCodeProps {
  session: ChangeReviewSession
  file: ChangeReviewFile
  /** Another object for every move, also for one that leads to the same change. */
  active: ChangePlace
}

/** One file of a review, whose text can be selected and commented on. */
export function ReviewCode({ session, file, active }: ReviewCodeProps) {
  const { t } = useTranslator()
  const { comments, composer } = session.draft
  const frame = useRef<HTMLDivElement>(null)
  // State instead of a ref, so that the effect below runs again once the editor is there.
  const [editor, setEditor] = useState<EditorView | null>(null)
  const [selection, setSelection] = useState<CodeSelection | null>(null)

  // An effect event reads the latest selection and composer without making them triggers;
  // otherwise each new selection would scroll back to the change.
  const showChange = useEffectEvent(() => {
    if (!editor) return
    const line = file.changes[active.change]?.startLine ?? 1
    // The arrow keys go on from the change, but what is selected or commented on stays so.
    if (selection || composer) scrollEditorToLine(editor, line)
    else moveCursorToLine(editor, line)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each move leads to its change
  useEffect(() => showChange(), [editor, file, active])

  // Keeps the composer in step with the selection. A new comment on this file takes over the newly
  // selected ranges. In other cases the composer closes if it holds nothing unsaved; a text
  // already typed stays, with the ranges it had.
  const follow = useEffectEvent((selected: CodeSelection | null) => {
    setSelection(selected)
    if (!composer) return
    const isNewHere = composer.commentId === null && isAboutFile(composer, file)
    if (selected && isNewHere) changeDraft(session.id, { composer: { ...composer, ranges: selected.ranges } })
    else if (hasNothingToLose(session.draft)) changeDraft(session.id, { composer: null })
  })
  const marks = useMemo(
    () =>
      changeReviewMarks(
        file.changes,
        comments.filter(comment => isAboutFile(comment, file)),
      ),
    [file, comments],
  )
  // Typing in the composer leaves the draft's comments array as it is, so marks and this list keep
  // their identity and the editor is not reconfigured on every keystroke.
  const extensions = useMemo(
    () => [
      marks,
      closeWordGaps,
      keepCodeOrder,
      // The place of the text on the screen can be read only after the update.
      EditorView.updateListener.of(({ selectionSet, geometryChanged, view }) => {
        // Only a real change of selection may touch the composer. Layout changes and scrolling
        // just move the place, so they go to setSelection.
        if (selectionSet) view.requestMeasure({ read: selectedCode, write: follow })
        else if (geometryChanged) view.requestMeasure({ read: selectedCode, write: setSelection })
      }),
      EditorView.domEventObservers({
        scroll: (_, view) => view.requestMeasure({ read: selectedCode, write: setSelection }),
      }),
    ],
    [marks],
  )

  // A null commentId marks a comment not saved yet; saveComment then gives it an id.
  const startComment = (ranges: ReviewComposer['ranges']) => {
    const { revision } = file.file
    changeDraft(session.id, {
      composer: { path: file.relativePath, revision, ranges, text: '', commentId: null },
    })
  }
  const endComment = () => {
    // Collapses the selection to its end, so that the button does not come up again for text just
    // commented on.
    if (editor) editor.dispatch({ selection: { anchor: editor.state.selection.main.to } })
    editor?.focus()
  }
  const styles = stylesBeside(frame.current, selection?.place)

  return (
    <div ref={frame} className="review-code">
      <CodeEditor
        path={file.relativePath}
        text={file.text}
        readOnly
        extensions={extensions}
        onEditor={setEditor}
      />
      {selection?.place && !composer && (
        <button
          type="button"
          className="button leave-review"
          style={styles.button}
          onClick={() => startComment(selection.ranges)}
        >
          <MessageSquarePlus />
          {t('files.changeReview.leaveReview')}
        </button>
      )}
      {composer && (
        <CommentComposer
          key={composer.commentId}
          session={session}
          composer={composer}
          style={composer.commentId === null && isAboutFile(composer, file) ? styles.composer : {}}
          onSaved={endComment}
        />
      )}
    </div>
  )
}

/** The button stands just above the selected text, below it at the top, and the composer where it has more room. */
function stylesBeside(
  frame: HTMLElement | null,
  place: CodeSelection['place'] = null,
): { button: CSSProperties; composer: CSSProperties } {
  // On the first render the frame is not mounted yet, and a selection whose start is out of sight
  // has no place.
  if (!frame || !place) return { button: {}, composer: {} }
  const box = frame.getBoundingClientRect()
  const left = `${Math.max(12, toStylePixels(place.left - box.left))}px`
  // Screen coordinates become distances from the frame's own corner, as the styles need them.
  const [top, bottom] = [toStylePixels(place.top - box.top), toStylePixels(place.bottom - box.top)]
  // With top 20, bottom 40 and height 300, the button goes to 44, since 20 is less than 36, and
  // the composer below, also at 44. With top 200 and bottom 220, the button goes to 164, and the
  // composer above, 104 from the frame's lower edge, as 200 is more than the 80 left below.
  const height = toStylePixels(box.height)
  return {
    // It must not take the next press on the text.
    button: { '--left': left, top: `${top < BUTTON_ABOVE_TEXT ? bottom + 4 : top - BUTTON_ABOVE_TEXT}px` },
    composer:
      top > height - bottom
        ? { '--left': left, top: 'auto', bottom: `${Math.max(4, height - top + 4)}px` }
        : { '--left': left, top: `min(${bottom + 4}px, 100% - var(--own-height))` },
  }
}
