/** One view of the workbench. */
export type ViewRef =
  | { kind: 'session'; id: string }
  | { kind: 'browser'; id: string }
  | { kind: 'document'; path: string }
  | { kind: 'diff'; path: string }

export function sameView(a: ViewRef, b: ViewRef): boolean {
  return a.kind === b.kind && nameOf(a) === nameOf(b)
}

/** The history with the view as the latest, without its earlier places. */
export function pushView(history: readonly ViewRef[], view: ViewRef): ViewRef[] {
  return [...history.filter(visited => !sameView(visited, view)), view]
}

/** What to show when a view closes: the latest one that is still open. */
export function nextViewFromHistory(
  history: readonly ViewRef[],
  closed: ViewRef | null,
  isOpen: (view: ViewRef) => boolean,
): { history: ViewRef[]; view: ViewRef | null } {
  const open = history.filter(view => !(closed && sameView(view, closed)) && isOpen(view))
  return { history: open, view: open.at(-1) ?? null }
}

function nameOf(view: ViewRef): string {
  return 'path' in view ? view.path : view.id
}
