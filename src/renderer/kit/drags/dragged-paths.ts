/**
 * Marks a drag of paths, and only numbers it: a web page can write any type, and reads all that is dropped on it. The
 * paths stay with the window that drags them, and with the core for the others.
 */
const PATH_DRAG_TYPE = 'application/x-quilfen-path'

let own: { id: string; paths: readonly string[] } | undefined

export function putDraggedPaths(drag: DataTransfer, paths: readonly string[]): void {
  own = { id: crypto.randomUUID(), paths }
  drag.setData(PATH_DRAG_TYPE, own.id)
  void quilfen.holdDraggedPaths(own.id, paths)
}

/** Known while the drag moves, unlike the paths themselves. */
export function carriesPaths({ types }: DataTransfer): boolean {
  return types.includes(PATH_DRAG_TYPE)
}

/** What this window drags itself. Both can be read during the drop's event only. */
export function ownDraggedPaths(drag: DataTransfer): readonly string[] {
  return own?.id === drag.getData(PATH_DRAG_TYPE) ? own.paths : []
}

/** What this window drags, or another one. */
export async function draggedPaths(drag: DataTransfer): Promise<readonly string[]> {
  const paths = ownDraggedPaths(drag)
  const id = drag.getData(PATH_DRAG_TYPE)
  return paths.length > 0 || id === '' ? paths : quilfen.readDraggedPaths(id)
}
