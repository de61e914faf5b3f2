import { childFilePath, containsFilePath } from './paths'

export interface TrailSegment {
  name: string
  path: string
  kind: 'workspace' | 'root' | 'folder'
}

/** The folders down to a path, from the innermost workspace that holds it, or else from "/". */
export function explorerTrail(
  path: string,
  workspaces: readonly { label: string; rootPath: string }[],
): TrailSegment[] {
  const [owner] = workspaces
    .filter(({ rootPath }) => containsFilePath(rootPath, path))
    .sort((a, b) => b.rootPath.length - a.rootPath.length)
  const first: TrailSegment = owner
    ? { name: owner.label, path: owner.rootPath, kind: 'workspace' }
    : { name: '/', path: '/', kind: 'root' }
  const trail = [first]
  for (const name of path.slice(first.path.length).split('/').filter(Boolean)) {
    trail.push({ name, path: childFilePath(trail.at(-1)!.path, name), kind: 'folder' })
  }
  return trail
}

/** The segments from `start` to before `end` that an ellipsis stands for. The first and the last always show. */
export function collapsedTrailRange(
  widths: readonly number[],
  availableWidth: number,
  ellipsisWidth: number,
): { start: number; end: number } | null {
  const widthFrom = (index: number) => widths.slice(index).reduce((sum, width) => sum + width, 0)
  if (widths.length <= 2 || widthFrom(0) <= availableWidth) return null
  const budget = availableWidth - widths[0]! - ellipsisWidth
  let end = widths.length - 1
  while (end > 2 && widthFrom(end - 1) <= budget) end--
  return { start: 1, end }
}
