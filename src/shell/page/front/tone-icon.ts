/*
 * Draws the icon for a question's tone as an SVG element with a single path, chosen from a table
 * that has to cover every tone.
 */
import type { QuestionModel } from '../dialog-model'

const NAMESPACE = 'http://www.w3.org/2000/svg'

const OUTLINES: Record<QuestionModel['tone'], string> = {
  info: 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20M12 16v-4M12 8h.01',
  question: 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20M9 9a3 3 0 0 1 6 1c0 2-3 2-3 4M12 17h.01',
  warning: 'M12 3 2 20h20zM12 10v4M12 17h.01',
  error: 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20M15 9l-6 6M9 9l6 6',
}

export function toneIcon(tone: QuestionModel['tone']): SVGElement {
  // Made with the namespace, since plain createElement would give an unknown HTML element that
  // draws nothing.
  const icon = document.createElementNS(NAMESPACE, 'svg')
  icon.setAttribute('viewBox', '0 0 24 24')
  icon.setAttribute('class', `icon is-${tone}`)
  const outline = document.createElementNS(NAMESPACE, 'path')
  outline.setAttribute('d', OUTLINES[tone])
  icon.append(outline)
  return icon
}
