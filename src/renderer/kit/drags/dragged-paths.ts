/**
 * Marks a drag of paths, and only numbers it: a web page can write any type, and reads all that is dropped on it. The
 * paths stay with the window that drags them, and with the core for the others.
 */
const PATH_DRAG_TYPE = 'application/x-quilfen-path'

let own: { id: string; paths: readonly string[]; isStillTheirs(): boolean } | undefined

/** @param isStillTheirs tells whether they mean the same files as at the start of the drag */
export function putDraggedPaths(
  drag: DataTransfer,
  paths: readonly string[],
  isStillTheirs: () => boolean,
): void {
  own = { id: crypto.randomUUID(), paths, isStillTheirs }
  drag.setData(PATH_DRAG_TYPE, own.id)
  void quilfen.holdDraggedPaths(own.id, paths)
}

/** Known while the drag moves, unlike the paths themselves. */
export function carriesPaths({ types }: DataTransfer): boolean {
  return types.includes(PATH_DRAG_TYPE)
}

/**
 * What this window drags itself, and undefined when another one does. None once the paths mean other files. Both can be
 * read during the drop's event only.
 */
export function ownDraggedPaths(drag: DataTransfer): readonly string[] | undefined {
  if (own?.id !== drag.getData(PATH_DRAG_TYPE)) return undefined
  return own.isStillTheirs() ? own.paths : []
}

/** What this window drags, or another one. */
export async function draggedPaths(drag: DataTransfer): Promise<readonly string[]> {
  const id = drag.getData(PATH_DRAG_TYPE)
  return ownDraggedPaths(drag) ?? (id === '' ? [] : quilfen.readDraggedPaths(id))
}
