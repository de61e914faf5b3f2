/**
 * The geometry of dragging a row of a vertical list to another place. Rows are measured once, when the drag
 * starts, in the list's own coordinates, so that scrolling does not move them.
 */
export interface ReorderRow {
  top: number
  height: number
}

const AUTOSCROLL_EDGE = 28
const AUTOSCROLL_STEP = 10

/** The room that a row takes up, with the gap to the next. */
export function reorderSlotSize(rows: readonly ReorderRow[], draggedIndex: number): number {
  const [first, second] = rows
  const gap = first && second ? Math.max(0, second.top - first.top - first.height) : 0
  return (rows[draggedIndex]?.height ?? 0) + gap
}

/** Keeps the dragged row within the list. */
export function clampReorderTop(rows: readonly ReorderRow[], draggedIndex: number, top: number): number {
  const { height } = rows[draggedIndex]!
  const [first, last] = [rows[0]!, rows.at(-1)!]
  const low = Math.min(first.top, rectCentreY(first) - height / 2)
  const high = Math.max(last.top + last.height - height, rectCentreY(last) - height / 2)
  return Math.min(Math.max(top, low), high)
}

/** The place that the dragged row would take now: beyond every row whose centre its own has reached. */
export function reorderTargetIndex(rows: readonly ReorderRow[], draggedIndex: number, top: number): number {
  const centre = top + rows[draggedIndex]!.height / 2
  let target = draggedIndex
  while (target + 1 < rows.length && centre >= rectCentreY(rows[target + 1]!)) target++
  if (target > draggedIndex) return target
  while (target > 0 && centre <= rectCentreY(rows[target - 1]!)) target--
  return target
}

/** How far another row moves to make room. */
export function reorderShift(
  index: number,
  draggedIndex: number,
  targetIndex: number,
  slotSize: number,
): number {
  if (index > draggedIndex && index <= targetIndex) return -slotSize
  if (index < draggedIndex && index >= targetIndex) return slotSize
  return 0
}

/** How far the list scrolls when the pointer moves near its top or bottom edge. */
export function reorderScrollStep(pointerY: number, listTop: number, listBottom: number): number {
  if (pointerY < listTop + AUTOSCROLL_EDGE) return -AUTOSCROLL_STEP
  return pointerY > listBottom - AUTOSCROLL_EDGE ? AUTOSCROLL_STEP : 0
}

function rectCentreY({ top, height }: ReorderRow): number {
  return top + height / 2
}
