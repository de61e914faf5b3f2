const DEFINITION_POPUP_GAP = 4
const DEFINITION_POPUP_MARGIN = 8

/** Where a word begins, from the corner of the editor. */
export interface DefinitionAnchor {
  left: number
  top: number
  bottom: number
}

interface Size {
  width: number
  height: number
}

/** Below the word, else above it, and always inside the editor. */
export function definitionPopupPosition(
  anchor: DefinitionAnchor,
  popup: Size,
  editor: Size,
): { left: number; top: number } {
  const below = anchor.bottom + DEFINITION_POPUP_GAP
  const above = anchor.top - DEFINITION_POPUP_GAP - popup.height
  const lowest = editor.height - DEFINITION_POPUP_MARGIN - popup.height
  const rightmost = editor.width - DEFINITION_POPUP_MARGIN - popup.width
  const left = Math.max(DEFINITION_POPUP_MARGIN, Math.min(anchor.left, rightmost))
  if (below <= lowest) return { left, top: below }
  return { left, top: above >= DEFINITION_POPUP_MARGIN ? above : Math.max(DEFINITION_POPUP_MARGIN, lowest) }
}
