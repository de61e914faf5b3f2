/** Where an element stands in its window. */
export interface Spot {
  x: number
  y: number
  /** Whether a press there reaches the element. */
  free: boolean
  /** Whether another page shows there, which the press reaches instead of this one. */
  framed: boolean
}

/**
 * The code that finds the first shown element of a selector, with the text if one is given. It looks into open
 * shadow trees, too, where the shell keeps its menus and questions.
 */
export function findingCode(selector: string, text?: string): string {
  return `(${FIND})(${JSON.stringify([selector, text])})`
}

const FIND = `([selector, text]) => {
  const roots = [document]
  for (const root of roots) {
    for (const element of root.querySelectorAll('*')) if (element.shadowRoot) roots.push(element.shadowRoot)
  }
  const element = roots
    .flatMap(root => [...root.querySelectorAll(selector)])
    .find(found => found.checkVisibility({ visibilityProperty: true }) && (!text || found.textContent.includes(text)))
  if (!element) return undefined
  element.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  const { left, top, width, height } = element.getBoundingClientRect()
  if (width === 0 || height === 0) return undefined
  const x = left + width / 2
  const y = top + height / 2
  const reached = element.getRootNode().elementFromPoint(x, y)
  return { x, y, free: element.contains(reached), framed: /FRAME$/.test(reached?.tagName) }
}`
