import type { WorkflowGraphLayout } from '../../../../domain/workflows/graph-layout'

/** In pixels of the drawing at its full size. */
export const WORKFLOW_NODE_WIDTH = 196
export const WORKFLOW_NODE_HEIGHT = 56
export const WORKFLOW_COLUMN_GAP = 56
export const WORKFLOW_ROW_GAP = 16
export const WORKFLOW_GRAPH_PADDING = 16
/** The largest text that a node has room for. */
export const WORKFLOW_NODE_TEXT = 17

const COLUMN = WORKFLOW_NODE_WIDTH + WORKFLOW_COLUMN_GAP
const ROW = WORKFLOW_NODE_HEIGHT + WORKFLOW_ROW_GAP
const LEAST_BEND = 24

interface Place {
  x: number
  y: number
}

export function graphSize({ columns, rows }: Pick<WorkflowGraphLayout, 'columns' | 'rows'>) {
  return {
    width: 2 * WORKFLOW_GRAPH_PADDING + columns * COLUMN - WORKFLOW_COLUMN_GAP,
    height: 2 * WORKFLOW_GRAPH_PADDING + rows * ROW - WORKFLOW_ROW_GAP,
  }
}

export function nodePlace({ column, row }: { column: number; row: number }): Place {
  return { x: WORKFLOW_GRAPH_PADDING + column * COLUMN, y: WORKFLOW_GRAPH_PADDING + row * ROW }
}

/** From the right side of one node to the left side of the other. */
export function edgePath(from: Place, to: Place): string {
  const [startX, endX] = [from.x + WORKFLOW_NODE_WIDTH, to.x]
  const [startY, endY] = [from.y, to.y].map(y => y + WORKFLOW_NODE_HEIGHT / 2)
  const bend = Math.max(LEAST_BEND, (endX - startX) / 2)
  return `M ${startX} ${startY} C ${startX + bend} ${startY} ${endX - bend} ${endY} ${endX} ${endY}`
}
