export interface Needing {
  id: string
  needs: readonly string[]
}

/** All that a node waits for, directly or through others. */
export function upstreamIds(nodes: readonly Needing[], id: string): Set<string> {
  const needsOfNode = (wanted: string) => nodes.find(node => node.id === wanted)?.needs ?? []
  const found = new Set<string>()
  const waiting = [...needsOfNode(id)]
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    if (found.has(next)) continue
    found.add(next)
    waiting.push(...needsOfNode(next))
  }
  return found
}

/** The nodes with these ids and all that wait for them. */
export function withDownstream(nodes: readonly Needing[], ids: readonly string[]): Set<string> {
  const found = new Set(ids)
  for (let size = -1; size !== found.size; ) {
    size = found.size
    for (const { id, needs } of nodes) if (needs.some(need => found.has(need))) found.add(id)
  }
  return found
}

/** One way round for each circle of nodes that wait for each other, as a list that ends with its first id. */
export function circles(nodes: readonly Needing[]): string[][] {
  const known = new Map(nodes.map(node => [node.id, node]))
  const done = new Set<string>()
  const found: string[][] = []
  const visit = (id: string, way: string[]) => {
    if (way.includes(id)) found.push([...way.slice(way.indexOf(id)), id])
    if (done.has(id) || !known.has(id)) return
    done.add(id)
    for (const need of known.get(id)!.needs) visit(need, [...way, id])
  }
  for (const { id } of nodes) visit(id, [])
  return found
}
