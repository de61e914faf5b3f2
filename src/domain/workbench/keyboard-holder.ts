/** Who has the keyboard of a window, or gets it as soon as it can take it. */
export type KeyboardHolder =
  /** A view of the workbench. */
  | { kind: 'leaf'; leafId: string }
  /** A tree, a field or a tab beside the views, which keeps it until the user goes. */
  | { kind: 'beside' }
  /** Somebody else has closed the view that had it. What is still being typed there is meant for no other. */
  | { kind: 'nobody' }
  /** A dialog, menu or popover. What lies below it gets the keyboard back. */
  | { kind: 'layer'; below: KeyboardHolder }

export type KeyboardHappening =
  /** By a press, a key or a command. */
  | { type: 'user went'; to: KeyboardHolder }
  /** Null when something that is no leaf has the whole canvas. */
  | { type: 'front changed'; leafId: string | null }
  /** What had the keyboard beside the views has gone, or has no use for it. */
  | { type: 'place lost'; frontLeafId: string | null }
  | { type: 'closed elsewhere'; leafId: string }
  | { type: 'layer opened' }
  | { type: 'layer closed' }

export const BESIDE: KeyboardHolder = { kind: 'beside' }

export function nextKeyboardHolder(holder: KeyboardHolder, happening: KeyboardHappening): KeyboardHolder {
  if (happening.type === 'layer opened') return { kind: 'layer', below: holder }
  if (holder.kind === 'layer') {
    if (happening.type === 'layer closed') return holder.below
    return { kind: 'layer', below: nextKeyboardHolder(holder.below, happening) }
  }
  switch (happening.type) {
    case 'user went':
      return happening.to
    case 'front changed':
      return holder.kind === 'leaf' ? holderInFront(happening.leafId) : holder
    case 'closed elsewhere':
      return holder.kind === 'leaf' && holder.leafId === happening.leafId ? { kind: 'nobody' } : holder
    case 'place lost':
      return holder.kind === 'beside' ? holderInFront(happening.frontLeafId) : holder
    case 'layer closed':
      return holder
  }
}

function holderInFront(leafId: string | null): KeyboardHolder {
  return leafId === null ? BESIDE : { kind: 'leaf', leafId }
}
