export interface TreeSelection {
  /** In the order in which they were selected. */
  paths: readonly string[]
  /** Where the keyboard is. */
  focus: string | null
  /** Where a range begins. */
  anchor: string | null
}

export interface SelectionKeys {
  toggle?: boolean
  range?: boolean
  focusOnly?: boolean
}

export const emptyTreeSelection: TreeSelection = { paths: [], focus: null, anchor: null }

export function onlyTreePath(path: string): TreeSelection {
  return { paths: [path], focus: path, anchor: path }
}

/** The selection after a click on a row, or a step to it. */
export function updateTreeSelection(
  selection: TreeSelection,
  path: string,
  rowPaths: readonly string[],
  { toggle, range, focusOnly }: SelectionKeys,
): TreeSelection {
  if (focusOnly) return { ...selection, focus: path }
  const ends = range ? [path, selection.anchor ?? ''].map(end => rowPaths.indexOf(end)) : [-1]
  if (!ends.includes(-1)) {
    const between = rowPaths.slice(Math.min(...ends), Math.max(...ends) + 1)
    return {
      ...selection,
      focus: path,
      paths: toggle ? [...new Set([...selection.paths, ...between])] : between,
    }
  }
  if (!toggle) return onlyTreePath(path)
  const others = selection.paths.filter(other => other !== path)
  return {
    paths: others.length < selection.paths.length ? others : [...others, path],
    focus: path,
    anchor: path,
  }
}

/** What a menu or a drag on a row is about: the selection when the row is part of it, else the row alone. */
export function selectTreePath(selection: TreeSelection, path: string): TreeSelection {
  return selection.paths.includes(path) ? { ...selection, focus: path } : onlyTreePath(path)
}

/** Gives each path its new place, or with null takes it out. */
export function mapTreeSelection(
  { paths, focus, anchor }: TreeSelection,
  placeOf: (path: string) => string | null,
): TreeSelection {
  return {
    paths: paths.flatMap(path => placeOf(path) ?? []),
    focus: focus && placeOf(focus),
    anchor: anchor && placeOf(anchor),
  }
}

export function pruneTreeSelection(selection: TreeSelection, removed: ReadonlySet<string>): TreeSelection {
  return mapTreeSelection(selection, path => (removed.has(path) ? null : path))
}
