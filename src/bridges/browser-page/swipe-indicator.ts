/*
 * Draws a round hint with an arrow while a navigation gesture goes on, and plays its end. Each
 * progress state is turned into an offset, an opacity and a scale, and a later state either
 * confirms the bubble or lets it fade. The elements are built at the first state, kept in a module
 * variable and reused by later gestures, so each gesture has to undo what the one before it left
 * in classes and inline styles.
 */
import type { NavigationGestureState } from '../../domain/browser/navigation-gesture'
import { htmlElement } from './html-element'
import css from './swipe-indicator.css?inline'

type ShownState = Exclude<NavigationGestureState, { type: 'ended' }>

/** A direction without a page only hints at itself. */
const MOST_UNAVAILABLE_PROGRESS = 0.18
const HIDDEN_OFFSET_PX = -48
const SLIDE_PX = 24

interface Affordance {
  host: HTMLElement
  bubble: HTMLElement
  arrow: SVGElement
}

let affordance: Affordance | undefined

/** The bubble with an arrow that slides in from the side to which the fingers lead. */
export function renderGestureState(state: ShownState): void {
  const shown = ensureGestureAffordance()
  if (!shown) return
  const { bubble, arrow } = shown
  if (state.type === 'progress') {
    const { direction, ready, canNavigate } = state
    const progress = Math.min(1, Math.max(0, state.progress))
    const visible = canNavigate ? progress : Math.min(progress, MOST_UNAVAILABLE_PROGRESS)
    // Replacing the whole class name also drops `is-confirmed` or `is-fading` from an earlier
    // gesture.
    bubble.className = `bubble ${direction}`
    bubble.classList.toggle('is-ready', ready && canNavigate)
    bubble.classList.toggle('is-unavailable', !canNavigate)
    // Half the way gives -48 + 24 * 0.5 = -36 px. Without a page the way ends at 0.18, which is
    // about -43.7 px.
    place(bubble, HIDDEN_OFFSET_PX + SLIDE_PX * visible)
    // The root lets the bubble appear early: at 0.25 the opacity is already 0.2 + 0.5 * 0.78 =
    // 0.59, while the scale has only come to 0.895.
    draw(bubble, 0.2 + Math.sqrt(visible) * (canNavigate ? 0.78 : 0.28), 0.86 + 0.14 * visible)
    arrow.style.opacity = String(ready && canNavigate ? 1 : 0.32 + 0.68 * visible)
    return
  }
  bubble.classList.remove('is-ready', 'is-unavailable')
  bubble.classList.add(state.commit ? 'is-confirmed' : 'is-fading')
  if (!state.commit) draw(bubble, 0, 0.78)
  else {
    arrow.style.opacity = '1'
    bubble.style.opacity = '1'
    // A fast commit keeps the offset and scale that were drawn last, and leaves the rest to the
    // class.
    if (state.fast) return
    place(bubble, HIDDEN_OFFSET_PX + SLIDE_PX)
    draw(bubble, 1, 1)
    arrow.style.scale = '1.12'
  }
}

export function hideGestureAffordance(): void {
  if (!affordance) return
  const { bubble, arrow } = affordance
  bubble.className = 'bubble'
  bubble.style.opacity = '0'
  arrow.style.scale = ''
}

/** Stands in a tree of its own, which neither the styles nor the scripts of the site reach. */
function ensureGestureAffordance(): Affordance | undefined {
  const root = document.documentElement
  if (!root) return undefined
  affordance ??= createAffordance()
  // A page that replaces its content may have taken the host out, so the same one is put back.
  if (!affordance.host.isConnected) root.append(affordance.host)
  return affordance
}

function createAffordance(): Affordance {
  const host = htmlElement('div')
  host.setAttribute('data-quilfen-navigation-gesture', '')
  // `all` has to be set first, because it would reset the properties set before it.
  for (const [name, value] of Object.entries(COVERING)) host.style.setProperty(name, value, 'important')
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  const front = host.attachShadow({ mode: 'closed' })
  front.adoptedStyleSheets = [sheet]
  const bubble = htmlElement('div')
  bubble.className = 'bubble'
  const arrow = document.createElementNS(SVG, 'svg')
  arrow.setAttribute('viewBox', '0 0 24 24')
  const path = document.createElementNS(SVG, 'path')
  path.setAttribute('d', 'M20 12H4m7-7-7 7 7 7')
  arrow.append(path)
  bubble.append(arrow)
  front.append(bubble)
  return { host, bubble, arrow }
}

/** Whatever the site says of its own elements. */
const COVERING = {
  all: 'initial',
  position: 'fixed',
  inset: '0',
  'z-index': '2147483647',
  overflow: 'hidden',
  'pointer-events': 'none',
}

const SVG = 'http://www.w3.org/2000/svg'

function place(bubble: HTMLElement, offsetPx: number): void {
  bubble.style.setProperty('--offset', `${offsetPx}px`)
}

function draw(bubble: HTMLElement, opacity: number, scale: number): void {
  bubble.style.opacity = String(opacity)
  bubble.style.scale = String(scale)
}
