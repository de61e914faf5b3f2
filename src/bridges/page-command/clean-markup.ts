import { isAgentOwned, isField } from './element-tests'
import { plain } from './plain-element'

const KEPT_ATTRIBUTES = new Set(
  'role aria-label aria-labelledby aria-expanded aria-checked type name id class placeholder href title alt'.split(
    ' ',
  ),
)

/** The markup of an element, without scripts and without what stands in fields. */
export function cleanMarkup(element: Element): string {
  // In a document of its own the copy loads no pictures and runs none of the page's code.
  const copy = document.implementation.createHTMLDocument('').importNode(element, true)
  if (isField(element)) copy.replaceChildren()
  for (const part of [copy, ...plain(copy).querySelectorAll('*')]) {
    if (
      isAgentOwned(part) ||
      plain(part).matches('script, style, noscript, template, input[type=hidden i]')
    ) {
      part.remove()
      continue
    }
    if (plain(part).matches('input, textarea, select, [contenteditable]')) part.replaceChildren()
    for (const name of plain(part).getAttributeNames()) {
      if (!KEPT_ATTRIBUTES.has(name)) plain(part).removeAttribute(name)
    }
  }
  return plain(copy).outerHTML
}
