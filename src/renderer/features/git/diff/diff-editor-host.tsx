/*
 * Builds a read-only CodeMirror editor for a finished comparison, with two panes or with the
 * removed text drawn into one. A layout effect builds it once the language has loaded, and again
 * whenever the path, comparison, layout or folding changes. The cleanup notes the reader's place
 * and whether the editor had the keyboard, and the next build restores both. Meanwhile the parent
 * reaches the editor with the new text through a ref.
 */
import { Change, MergeView, unifiedMergeView } from '@codemirror/merge'
import { EditorState, type Extension, Text } from '@codemirror/state'
import { Decoration, EditorView } from '@codemirror/view'
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { closeWordGaps } from '../../../kit/editor/close-word-gaps'
import { loadLanguageForFile } from '../../../kit/editor/editor-languages'
import { editorSetup, readOnlyEditor } from '../../../kit/editor/editor-setup'
import { keepCodeOrder } from '../../../kit/editor/keep-code-order'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { Comparison } from './compare-texts'
import type { DiffLayout } from './diff-layout'
import { markRemovedText } from './mark-removed-text'
import { type ReaderPlace, readerPlaceIn, returnReader } from './reader-place'
import './diff-editor-host.css'

/**
 * Three lines stay visible beside a change, and fewer than 8 lines beyond those are not folded.
 * Between two changes 14 unchanged lines are thus the fewest that fold: 14 - 2 × 3 = 8.
 */
const DIFF_COLLAPSE_UNCHANGED = { margin: 3, minSize: 8 }

/** Also of diffs that are not in front. */
const places = new WeakMap<Comparison, ReaderPlace>()

interface DiffEditorHostProps {
  path: string
  /** A newer one takes its place, and whoever reads stays where they are. */
  comparison: Comparison
  layout: DiffLayout
  collapsed: boolean
  /** Gets the editor that goes from change to change. */
  navigableRef: RefObject<EditorView | null>
}

export function DiffEditorHost({ path, comparison, layout, collapsed, navigableRef }: DiffEditorHostProps) {
  const { t } = useTranslator()
  const host = useRef<HTMLDivElement>(null)
  // Survives a rebuild within this component, also for a new comparison, whereas the map above
  // outlives the component but knows only its own comparison.
  const left = useRef<{ place: ReaderPlace; hadKeyboard: boolean }>(null)

  // Its end comes while the editor still stands in the page.
  useLayoutEffect(() => {
    // The effect may end while the language still loads. Without this flag an editor would then be
    // built that no cleanup destroys.
    let isWanted = true
    let returning = 0
    let view: MergeView | EditorView | undefined
    void loadLanguageForFile(path).then(language => {
      if (!isWanted) return
      const parent = host.current!
      const { oldText, newText, differences, lastBreak } = comparison
      // Split at line feeds alone, as in the comparison. Given a plain string, the editor would
      // also take a carriage return as part of a break, and a text such as 'a\r\nb' would shrink
      // from 4 letters to 3 and shift every later offset.
      const [oldDoc, newDoc] = [Text.of(oldText.split('\n')), Text.of(newText.split('\n'))]
      // An editor would otherwise look for them again.
      const override = () =>
        differences.map(({ fromA, toA, fromB, toB }) => new Change(fromA, toA, fromB, toB))
      const note = lastBreak ? noteAtEnd(t(`files.diff.lastBreak.${lastBreak}`)) : []
      const extensions = [
        editorSetup(),
        readOnlyEditor,
        closeWordGaps,
        keepCodeOrder,
        language,
        EditorView.contentAttributes.of({ 'aria-label': path }),
        EditorState.phrases.of({ '$ unchanged lines': t('files.diff.unchangedLines', { lines: '$' }) }),
      ]
      const options = {
        diffConfig: { override },
        collapseUnchanged: collapsed ? DIFF_COLLAPSE_UNCHANGED : undefined,
      }
      view =
        layout === 'split'
          ? new MergeView({
              parent,
              a: { doc: oldDoc, extensions },
              b: { doc: newDoc, extensions: [extensions, note] },
              ...options,
            })
          : new EditorView({
              parent,
              doc: newDoc,
              extensions: [
                extensions,
                note,
                markRemovedText,
                unifiedMergeView({ original: oldDoc, mergeControls: false, ...options }),
              ],
            })
      const navigable = view instanceof MergeView ? view.b : view
      navigableRef.current = navigable
      // The place kept for this very comparison comes first; a newer comparison has none yet and
      // takes over that of the editor before it.
      const place = places.get(comparison) ?? left.current?.place
      // By then the split layout has made room for what only one side has.
      if (place)
        returning = requestAnimationFrame(() => {
          // Zero tells the cleanup that no return is pending.
          returning = 0
          returnReader(navigable, place)
        })
      // Only an editor that replaces a focused one takes the keyboard, so a rebuild does not pull
      // it away from elsewhere.
      if (left.current?.hadKeyboard) navigable.focus()
    })
    return () => {
      isWanted = false
      cancelAnimationFrame(returning)
      const navigable = navigableRef.current
      // While a return is pending, the editor has not reached its place yet. Noting where it
      // stands would overwrite the real place, so the earlier note is left as it is.
      if (navigable && !returning) {
        left.current = { place: readerPlaceIn(navigable), hadKeyboard: navigable.hasFocus }
        places.set(comparison, left.current.place)
      }
      navigableRef.current = null
      view?.destroy()
    }
  }, [path, comparison, layout, collapsed, navigableRef, t])

  return <div ref={host} className="diff-editor" />
}

/**
 * An attribute on the last line adds nothing to the document, so the offsets of the differences
 * still hold.
 */
function noteAtEnd(text: string): Extension {
  const mark = Decoration.line({ attributes: { 'data-note': text } })
  return EditorView.decorations.of(({ state: { doc } }) =>
    Decoration.set(mark.range(doc.line(doc.lines).from)),
  )
}
