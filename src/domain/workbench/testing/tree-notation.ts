import type { SplitNode } from '../../workspaces/snapshot'
import type { WorkbenchLayout } from '../layout'

/**
 * Reads a tree written as `A`, `S(A|B)` (side by side) or `S(A/B)` (stacked), where S is the branch's id. A
 * ratio other than one half follows the id: `S:0.3(A|B)`.
 */
export function tree(text: string): SplitNode {
  const tokens = text.match(/[^()|/:]+|[()|/:]/g) ?? []
  const read = (): SplitNode => {
    const id = tokens.shift()!
    if (tokens[0] !== ':' && tokens[0] !== '(') return { id: `node-${id}`, paneId: id }
    const ratio = tokens.shift() === ':' ? Number(tokens.splice(0, 2)[0]) : 0.5
    const first = read()
    const axis = tokens.shift() === '/' ? 'DOWN' : 'RIGHT'
    const second = read()
    tokens.shift()
    return { id, branch: { axis, ratio, first, second } }
  }
  return read()
}

export function written(node: SplitNode): string {
  if (!node.branch) return node.paneId
  const { axis, ratio, first, second } = node.branch
  const share = ratio === 0.5 ? '' : `:${ratio}`
  return `${node.id}${share}(${written(first)}${axis === 'DOWN' ? '/' : '|'}${written(second)})`
}

/** The groups of a layout, each as its id and its tree. */
export function writtenGroups(layout: WorkbenchLayout): Record<string, string> {
  return Object.fromEntries(layout.groups.map(group => [group.id, written(group.root)]))
}
