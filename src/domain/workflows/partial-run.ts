import { type Needing, withDownstream } from './graph-order'

/**
 * The ids of the nodes that run when only some are asked for: these, all that follow them, and whatever those need and
 * nobody has an output of.
 */
export function nodesOfPartialRun(
  nodes: readonly Needing[],
  only: readonly string[],
  hasOutput: (id: string) => boolean,
): Set<string> {
  const chosen = withDownstream(nodes, only)
  const choose = ({ id, needs }: Needing) => {
    if (!chosen.has(id)) return
    for (const need of nodes.filter(node => needs.includes(node.id))) {
      if (chosen.has(need.id) || hasOutput(need.id)) continue
      chosen.add(need.id)
      choose(need)
    }
  }
  nodes.forEach(choose)
  return chosen
}
