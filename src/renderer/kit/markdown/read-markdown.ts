import type { Nodes, Root } from 'hast'
import remarkGfm from 'remark-gfm'
import remarkParse from 'remark-parse'
import remarkRehype from 'remark-rehype'
import { unified } from 'unified'

interface MarkdownNode {
  type: string
  value?: string
  children?: MarkdownNode[]
  position?: { start: { offset?: number }; end: { offset?: number } }
}

const MOST_CELLS = 5000
/** Nobody writes so many lists or quotes in one another, and thousands would take more stack than a page has. */
const DEEPEST = 100

const processor = unified().use(remarkParse).use(remarkGfm).use(remarkRehype, { allowDangerousHtml: true })

/** The elements of GitHub's Markdown, with its HTML as `raw` text. Nothing when they are nested too deep to be drawn. */
export function readMarkdown(text: string): Root | undefined {
  const written = processor.parse(text)
  boundTables(written, text)
  const tree = processor.runSync(written)
  return isDrawable(tree, DEEPEST) ? tree : undefined
}

/** Drops also where each node stood in the text: that is most of what a worker would have to hand over. */
function isDrawable(node: Nodes, deepest: number): boolean {
  delete node.position
  return (
    deepest > 0 && (!('children' in node) || node.children.every(child => isDrawable(child, deepest - 1)))
  )
}

/**
 * Each row of a table gets as many cells as its head has, also where none are written: a page of text could become
 * millions of them. Tables with far more cells than the text has room for are shown as they are written.
 */
function boundTables(tree: MarkdownNode, text: string): void {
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
