import remarkGfm from 'remark-gfm'

interface MarkdownNode {
  type: string
  value?: string
  children?: MarkdownNode[]
  position?: { start: { offset?: number }; end: { offset?: number } }
}

const MOST_CELLS = 5000

export const markdownPlugins = [remarkGfm, boundTables]

/**
 * Each row of a table gets as many cells as its head has, also where none are written: a page of text could become
 * millions of them. Tables with far more cells than the text has room for are shown as they are written.
 */
function boundTables() {
  return (tree: MarkdownNode, file: { toString(): string }) => {
    const text = file.toString()
    let cellsLeft = Math.max(MOST_CELLS, text.length)
    const bound = (node: MarkdownNode) => {
      for (const child of node.children ?? []) {
        if (child.type !== 'table') {
          bound(child)
          continue
        }
        const rows = child.children ?? []
        const cells = rows.length * (rows[0]?.children?.length ?? 0)
        if (cells <= cellsLeft) cellsLeft -= cells
        else {
          const value = text.slice(child.position?.start.offset, child.position?.end.offset)
          Object.assign(child, { type: 'code', value, children: undefined })
        }
      }
    }
    bound(tree)
  }
}
