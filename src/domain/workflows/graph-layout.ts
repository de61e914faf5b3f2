import type { WorkflowGraphNode } from './workflow-records'

export interface WorkflowGraphLayout {
  /** In the order of the graph. */
  nodes: { id: string; column: number; row: number }[]
  columns: number
  rows: number
  edges: { from: string; to: string }[]
}

/** Puts each node one column behind the last of those that it needs. Needs outside the graph do not count. */
export function layoutWorkflowGraph(
  graph: readonly Pick<WorkflowGraphNode, 'id' | 'needs'>[],
): WorkflowGraphLayout {
  const needsOf = new Map(graph.map(({ id }) => [id, [] as string[]]))
  for (const { id, needs } of graph) {
    // Whoever names a need twice means it once.
    needsOf.set(
      id,
      [...new Set(needs)].filter(need => needsOf.has(need)),
    )
  }

  const columns = new Map<string, number>()
  const columnOf = (id: string): number => {
    const known = columns.get(id)
    if (known !== undefined) return known
    // What a circle leads back to counts as the first column.
    columns.set(id, 0)
    const column = Math.max(-1, ...needsOf.get(id)!.map(columnOf)) + 1
    columns.set(id, column)
    return column
  }

  const rows: number[] = []
  const nodes = graph.map(({ id }) => {
    const column = columnOf(id)
    const row = rows[column] ?? 0
    rows[column] = row + 1
    return { id, column, row }
  })
  return {
    nodes,
    columns: rows.length,
    rows: Math.max(0, ...rows),
    edges: graph.flatMap(({ id }) => needsOf.get(id)!.map(from => ({ from, to: id }))),
  }
}
