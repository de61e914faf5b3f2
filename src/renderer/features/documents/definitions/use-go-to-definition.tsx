/*
 * Turns an identifier picked in an editor into a jump or a list of candidates. The open text is
 * searched first, and a single hit there that is more than a declaration ends the search.
 * Otherwise the project's other files are searched too and both results are merged. Each request
 * takes a number from a counter; a newer request, closing the popup or unmounting raises it, and
 * that makes an older request lapse.
 */
import type { Extension } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import {
  codeSearchRule,
  type DefinitionCandidate,
  definitionCandidate,
  definitionLanguageFor,
  definitionRules,
  definitionSearchFolder,
  rankDefinitions,
} from '../../../../domain/documents/code-definitions'
import type { DefinitionAnchor } from '../../../../domain/documents/definition-popup-position'
import type { Identifier } from '../../../../domain/documents/identifiers'
import { shownErrorMessage } from '../../../../domain/error-message'
import { revealEditorLine } from '../../../kit/editor/editor-lines'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { stillShown } from '../../../model/state/still-shown'
import { openDocument } from '../open-document'
import { definitionLinks } from './definition-link'
import { DefinitionPicker, type DefinitionPickerState } from './definition-picker'
import { searchBuffer } from './search-buffer'

/**
 * A project search that ends sooner goes straight to its result, with no list flashing up before
 * it.
 */
const DEFINITION_SEARCH_INDICATOR_MS = 300
const MOST_LISTED = 200

/** The extension for a file's editor, and the popup to draw in a box of the editor's size. */
export function useGoToDefinition(
  path: string,
  projectRoot: string | undefined,
): { extension: Extension; popup: ReactNode } {
  const [shown, setShown] = useState<{ editor: EditorView; picker: DefinitionPickerState }>()
  const newestRequest = useRef(0)
  const root = definitionSearchFolder(path, projectRoot)

  // Showing the popup renders the hook again; the memo keeps the editor from getting a new
  // extension each time.
  const extension = useMemo(() => {
    async function goToDefinition(editor: EditorView, { word, from }: Identifier): Promise<void> {
      const request = ++newestRequest.current
      const { doc } = editor.state
      const isStillShown = stillShown('view')
      const isWanted = () => request === newestRequest.current
      // A late jump must not take the keys of someone who has gone on.
      const isAwaited = () => isWanted() && editor.state.doc === doc && isStillShown()
      const anchor = anchorOf(editor, from)
      const show = (found: DefinitionCandidate[], search: DefinitionPickerState['search']) => {
        // Ranking comes before the cut, so the entries beyond 200 are the lowest ranked.
        const candidates = rankDefinitions(found, path).slice(0, MOST_LISTED)
        const picker = { word, root, anchor, candidates, search }
        if (isWanted()) setShown({ editor, picker })
      }
      setShown(undefined)

      // The line of the identifier itself is left out, or a definition would be found as its own
      // target.
      const own = (await searchBuffer(path, doc, word, isAwaited)).filter(
        ({ line }) => line !== doc.lineAt(from).number,
      )
      if (!isAwaited()) return
      // A lone declaration is not enough, since the definition proper may be in another file.
      if (own.length === 1 && own[0]!.kind !== 'declaration') return jump(editor, path, own[0]!)

      const indicator = setTimeout(() => show(own, { phase: 'searching' }), DEFINITION_SEARCH_INDICATOR_MS)
      try {
        const { candidates, truncated } = await searchProject(root, path, word)
        const all = [...own, ...candidates]
        // None gives an empty list and several a choice. One declaration here and nothing
        // elsewhere makes 1, and is jumped to after all.
        if (all.length !== 1)
          show(all, { phase: truncated || all.length > MOST_LISTED ? 'truncated' : 'done' })
        else if (isWanted()) {
          // The searching list may be open by now.
          setShown(undefined)
          if (isStillShown()) jump(editor, path, all[0]!)
        }
      } catch (failure) {
        // What the open text yielded stays on offer.
        show(own, { phase: 'failed', error: shownErrorMessage(failure) })
      } finally {
        // Left running, the timer would put the searching list over the finished result.
        clearTimeout(indicator)
      }
    }
    return definitionLanguageFor(path) ? definitionLinks(goToDefinition) : []
  }, [path, root])

  useEffect(() => () => void newestRequest.current++, [])

  const close = () => {
    // A search still running would otherwise open the popup again.
    newestRequest.current++
    setShown(undefined)
    shown?.editor.focus()
  }
  const popup = shown && (
    <DefinitionPicker
      {...shown.picker}
      onClose={close}
      onChoose={candidate => {
        // Closing focuses this editor, so it comes before a jump that may lead to another file.
        close()
        jump(shown.editor, path, candidate)
      }}
    />
  )
  return { extension, popup }
}

/** In all files but the open one, whose text on the disk may be old. */
async function searchProject(
  root: string,
  openPath: string,
  word: string,
): Promise<{ candidates: DefinitionCandidate[]; truncated: boolean }> {
  const rules = definitionRules(word)
  const { matches, truncated } = await quilfen.searchCode(root, word, rules.map(codeSearchRule))
  const elsewhere = matches.filter(({ path }) => path !== openPath)
  // A match that yields no candidate becomes an empty array, which flatMap drops.
  return { candidates: elsewhere.flatMap(match => definitionCandidate(match, rules, word) ?? []), truncated }
}

function jump(editor: EditorView, editorPath: string, { path, line, column }: DefinitionCandidate): void {
  if (path === editorPath) revealEditorLine(editor, line, column)
  else void openDocument(path, { location: { line, column } })
}

/**
 * Measured from the editor's corner, as the popup is drawn in its box: a word at 340 in an editor
 * that begins at 300 is 40 in. A position that is not drawn has no coordinates and gets a fixed
 * place.
 */
function anchorOf(editor: EditorView, position: number): DefinitionAnchor {
  const word = editor.coordsAtPos(position)
  if (!word) return { left: 24, top: 24, bottom: 24 }
  const { left, top } = editor.dom.getBoundingClientRect()
  return {
    left: toStylePixels(word.left - left),
    top: toStylePixels(word.top - top),
    bottom: toStylePixels(word.bottom - top),
  }
}
