/*
 * Keeps one link, the name under the pointer, in a state field from which its underline is drawn.
 * A view plugin remembers the last pointer event and sets the link through an effect whenever the
 * pointer, the modifier keys or the window's focus change. A press works out its target anew from
 * its own coordinates, so it does not depend on the underline being there.
 */
import { type Extension, StateEffect, StateField } from '@codemirror/state'
import { Decoration, EditorView, ViewPlugin } from '@codemirror/view'
import { type Identifier, identifierAt } from '../../../../domain/documents/identifiers'

/** Underlines the name under the pointer while Command or Control is held, and tells of a press on it. */
export function definitionLinks(follow: (editor: EditorView, target: Identifier) => void): Extension {
  return [
    definitionLinkField,
    underlining,
    EditorView.domEventHandlers({
      // Returning true tells CodeMirror that the press is handled, so it does not also move the
      // cursor or begin a selection.
      mousedown(press, editor) {
        const isFollowing = press.button === 0 && hasModifier(press) && !press.altKey && !press.shiftKey
        const target = isFollowing ? definitionTargetAt(editor, press) : null
        if (target) follow(editor, target)
        return target !== null
      },
    }),
  ]
}

const setDefinitionLinkEffect = StateEffect.define<Identifier | null>()
const underline = Decoration.mark({ class: 'cm-definition-link' })

const definitionLinkField = StateField.define<Identifier | null>({
  create: () => null,
  update(link, { docChanged, effects }) {
    const effect = effects.find(effect => effect.is(setDefinitionLinkEffect))
    // A link holds positions in the old text, so any edit drops it, even when the same transaction
    // sets one.
    return docChanged ? null : effect ? effect.value : link
  },
  provide: field =>
    EditorView.decorations.from(field, link =>
      Decoration.set(link ? underline.range(link.from, link.to) : []),
    ),
})

const underlining = ViewPlugin.define(editor => {
  const listening = new AbortController()
  const { signal } = listening
  let pointer: MouseEvent | undefined

  const show = (isHeld: boolean) => {
    const link = isHeld && pointer ? definitionTargetAt(editor, pointer) : null
    // Comparing the starts spares a transaction for each mouse move within one name. Two missing
    // links compare as equal too.
    if (link?.from !== editor.state.field(definitionLinkField)?.from) {
      editor.dispatch({ effects: setDefinitionLinkEffect.of(link) })
    }
  }
  const followPointer = (event: MouseEvent) => {
    // Leaving the text forgets the pointer, so that a modifier pressed later underlines nothing.
    pointer = event.type === 'mousemove' ? event : undefined
    show(hasModifier(event))
  }
  editor.contentDOM.addEventListener('mousemove', followPointer, { signal })
  editor.contentDOM.addEventListener('mouseleave', followPointer, { signal })
  addEventListener('keydown', event => show(hasModifier(event)), { signal })
  addEventListener('keyup', event => show(hasModifier(event)), { signal })
  // A modifier let go in another window sends no keyup here, and the underline would stay.
  addEventListener('blur', () => show(false), { signal })
  return { destroy: () => listening.abort() }
})

/** The editor names the nearest position for any point, also for one below the text or behind a line's end. */
function definitionTargetAt(editor: EditorView, { x, y }: MouseEvent): Identifier | null {
  const position = editor.posAtCoords({ x, y })
  const box = position === null ? null : editor.coordsAtPos(position)
  if (position === null || !box || y < box.top || y > box.bottom) return null
  const line = editor.state.doc.lineAt(position)
  const found = identifierAt(line.text, position - line.from)
  if (!found) return null
  // Positions in the line become positions in the document: in a line that starts at 120, a name
  // from 4 to 9 lies from 124 to 129.
  const target = { word: found.word, from: line.from + found.from, to: line.from + found.to }
  const end = editor.coordsAtPos(target.to, -1)
  return end && x > end.right + 1 ? null : target
}

function hasModifier({ metaKey, ctrlKey }: MouseEvent | KeyboardEvent): boolean {
  return metaKey || ctrlKey
}
