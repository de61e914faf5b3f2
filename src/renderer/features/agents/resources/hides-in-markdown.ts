import type { Nodes } from 'hast'

/**
 * Whether a reader of the formatted text misses words that whoever reads the file gets. The addresses of links and the
 * languages of code count as shown.
 */
export function hidesInMarkdown(text: string, formatted: Nodes): boolean {
  const words = wordsIn(text)
  let at = 0
  return !showsNext(formatted) || at < words.length

  /** Whether all that it shows is what comes next in the text. */
  function showsNext(node: Nodes): boolean {
    if (node.type === 'text') return isNext(node.value)
    // HTML, which is not drawn.
    if (!('children' in node)) return false
    if (node.type !== 'element') return node.children.every(showsNext)

    const { tagName, properties, children } = node
    if (tagName === 'ol') return children.every(showsNextItem)
    // The cross of a task.
    if (tagName === 'input' && properties.checked) at++
    const language = String(properties.className ?? '').replace('language-', '')
    if (tagName === 'code' && !isNext(language)) return false
    if (!children.every(showsNext)) return false
    // An address that stands for itself is written only once.
    if (tagName === 'a') isNext(String(properties.href))
    return true
  }

  /** The list draws its number, and has room for three digits. */
  function showsNextItem(node: Nodes): boolean {
    const hasRoom = node.type !== 'element' || /^\d{1,3}$/.test(words[at++] ?? '')
    return hasRoom && showsNext(node)
  }

  function isNext(shown: string): boolean {
    const next = wordsIn(shown)
    const isThere = next.every((word, index) => word === words[at + index])
    if (isThere) at += next.length
    return isThere
  }
}

/** All but the signs that Markdown may take for its own. Other scripts have no spaces between their words. */
function wordsIn(text: string): string[] {
  return text.match(/[\da-z]+|[^\0-\x7f]/giu) ?? []
}
