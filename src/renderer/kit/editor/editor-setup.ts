import { defaultKeymap, history, historyKeymap, indentLess, indentMore } from '@codemirror/commands'
import {
  bracketMatching,
  foldGutter,
  foldKeymap,
  indentOnInput,
  indentUnit,
  syntaxHighlighting,
} from '@codemirror/language'
import { countColumn, EditorSelection, EditorState, type Extension } from '@codemirror/state'
import {
  drawSelection,
  dropCursor,
  EditorView,
  highlightActiveLine,
  highlightActiveLineGutter,
  highlightSpecialChars,
  keymap,
  lineNumbers,
  rectangularSelection,
  ViewPlugin,
} from '@codemirror/view'
import { withLineFeeds } from '../../../domain/documents/line-endings'
import { UNSEEN } from '../../../domain/prompts/quoted'
import { carriesPaths } from '../drags/dragged-paths'
import { leaveByTab } from '../keys/leave-by-tab'
import { CursorBlink } from '../timing/cursor-blink'
import { editorSearchExtensions } from './editor-search'
import { syntaxColors } from './syntax-colors'
import './editor.css'

/**
 * What every editor has, in the page's colours and fonts. Only LF ends a line, so that a lone CR stays what it is:
 * texts come in through `withLineFeeds`.
 */
export function editorSetup(): Extension {
  return [
    EditorState.lineSeparator.of('\n'),
    EditorView.clipboardInputFilter.of(withLineFeeds),
    EditorView.editorAttributes.of({ class: 'editor', lang: 'en' }),
    // Also one that is only read takes the keyboard, for finding and copying.
    EditorView.contentAttributes.of({ tabindex: '0' }),
    EditorView.domEventHandlers({ keydown: leaveByTab }),
    EditorState.allowMultipleSelections.of(true),
    lineNumbers(),
    foldGutter({ markerDOM: foldMarker }),
    highlightActiveLine(),
    highlightActiveLineGutter(),
    // Else code runs otherwise than it reads, and rules tell agents what their user does not see.
    highlightSpecialChars({ addSpecialChars: UNSEEN }),
    drawSelection({ cursorBlinkRate: 0 }),
    blinkingCursor,
    refuseDraggedEntries,
    keepCursor,
    dropCursor(),
    rectangularSelection(),
    history(),
    indentOnInput(),
    bracketMatching(),
    syntaxHighlighting(syntaxColors),
    editorSearchExtensions,
    keymap.of([
      ...defaultKeymap,
      ...historyKeymap,
      ...foldKeymap,
      { key: 'Tab', run: typeTab, shift: indentLess },
    ]),
  ]
}

export const readOnlyEditor: Extension = [EditorState.readOnly.of(true), EditorView.editable.of(false)]

/** Indents selected lines. Else it types what brings the cursor to the next level of the file. */
function typeTab(editor: EditorView): boolean {
  const { state } = editor
  if (state.readOnly) return false
  if (state.selection.ranges.some(({ empty }) => !empty)) return indentMore(editor)
  const unit = state.facet(indentUnit)
  const typed = state.changeByRange(({ head }) => {
    const line = state.doc.lineAt(head)
    const column = countColumn(line.text, state.tabSize, head - line.from)
    const insert = unit === '\t' ? unit : ' '.repeat(unit.length - (column % unit.length))
    return { changes: { from: head, insert }, range: EditorSelection.cursor(head + insert.length) }
  })
  editor.dispatch(state.update(typed, { scrollIntoView: true, userEvent: 'input' }))
  return true
}

/** Of these the editor would insert what they hold. */
const refuseDraggedEntries = EditorView.domEventHandlers({
  drop: ({ dataTransfer }) => dataTransfer !== null && carriesPaths(dataTransfer),
})

/** An editor that has just lost the keyboard takes its cursor for still there, and Chromium puts a new one before the text. */
const keepCursor = EditorView.domEventHandlers({
  focus(_, editor) {
    const { anchor, head } = editor.state.selection.main
    const [from, to] = [editor.domAtPos(anchor), editor.domAtPos(head)]
    getSelection()?.setBaseAndExtent(from.node, from.offset, to.node, to.offset)
  },
})

/** Then the cursor stands still until it is used again, as on other desktops. Each change is a picture to draw. */
const MOST_BLINKS = 20

/** The editor's own way is an endless animation, for which Chromium draws sixty pictures a second. */
const blinkingCursor = ViewPlugin.define(({ scrollDOM }) => {
  let blinks = 0
  const blink = new CursorBlink(() => {
    blinks += 1
    if (blinks === MOST_BLINKS) blink.stop()
    show()
  })
  const show = () => scrollDOM.classList.toggle('has-cursor-off', !blink.isVisible)
  return {
    update({ view, focusChanged, selectionSet, docChanged }) {
      if (!focusChanged && !selectionSet && !docChanged) return
      blinks = 0
      blink.stop()
      show()
      if (view.hasFocus) blink.start()
    },
    destroy: () => blink.stop(),
  }
})

function foldMarker(isOpen: boolean): HTMLElement {
  const marker = document.createElement('span')
  marker.className = isOpen ? 'fold-marker is-open' : 'fold-marker'
  return marker
}
