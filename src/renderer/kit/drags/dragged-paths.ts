/** Marks the path of something that is dragged within the application. */
export const INTERNAL_PATH_DRAG_TYPE = 'application/x-quilfen-path'

let sourcePaths: ReadonlyMap<string, string> = new Map()

/** Remembers which files of another machine were copied to this computer for the latest drag. */
export function setSourcePathMap(localPaths: readonly string[], paths: readonly string[]): void {
  sourcePaths = new Map(localPaths.map((localPath, index) => [localPath, paths[index]!]))
}

/** The path for which a dragged file stands. */
export function sourcePathFor(localPath: string): string {
  return sourcePaths.get(localPath) ?? localPath
}
