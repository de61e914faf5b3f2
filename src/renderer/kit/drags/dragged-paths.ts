import { parseJson } from '../../../domain/parse-json'

/** Marks the path of something that is dragged within the application. */
const INTERNAL_PATH_DRAG_TYPE = 'application/x-quilfen-path'

/** The same for several paths, as a JSON list. */
const PATH_LIST_DRAG_TYPE = 'application/x-quilfen-path-list'

export function putDraggedPaths(drag: DataTransfer, paths: readonly string[]): void {
  drag.setData(PATH_LIST_DRAG_TYPE, JSON.stringify(paths))
}

/** Known while the drag moves, unlike the paths themselves. */
export function carriesPaths({ types }: DataTransfer): boolean {
  return types.includes(PATH_LIST_DRAG_TYPE) || types.includes(INTERNAL_PATH_DRAG_TYPE)
}

/** Can be read during the drop's event only. Any program may have written them. */
export function draggedPaths(drag: DataTransfer): string[] {
  const list = parseJson(drag.getData(PATH_LIST_DRAG_TYPE))
  const paths: unknown[] = Array.isArray(list) ? list : [drag.getData(INTERNAL_PATH_DRAG_TYPE)]
  return paths.filter(path => typeof path === 'string').filter(path => path !== '')
}
