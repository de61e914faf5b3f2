/*
 * Draws one message from its parsed tree, with raw HTML nodes turned into plain text first, and
 * gives back `asWritten` as long as there is no tree to draw.
 */
import type { Nodes } from 'hast'
import { type ReactNode, useMemo } from 'react'
import { drawMarkdown } from './draw-markdown'
import { useReadings } from './use-readings'

export function ReadMessage({ text, asWritten }: { text: string; asWritten: ReactNode }) {
  // A new array on each render would abort a reading that is under way and begin another.
  const [reading] = useReadings(useMemo(() => [text], [text]))
  const drawn = useMemo(
    () => typeof reading?.result === 'object' && drawMarkdown(withHtmlAsText(reading.result)),
    [reading],
  )
  return drawn || asWritten
}

/** What looks like HTML in a message is part of what it says. */
function withHtmlAsText(node: Nodes): Nodes {
  if (node.type === 'raw') return { type: 'text', value: node.value }
  return 'children' in node ? ({ ...node, children: node.children.map(withHtmlAsText) } as Nodes) : node
}
