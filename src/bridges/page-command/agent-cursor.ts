/*
 * Paints a labelled pointer over the page where the agent moves, clicks or types, and lets it fade
 * after a while. One cursor lives in a module variable together with its pending timer and
 * animation frame; a new command cancels both before it starts its own. The pointer either jumps
 * to its end or travels there along a curve, depending on whether a path is given and the user
 * accepts motion. Hiding keeps the elements for the next command, while clearing removes them.
 */
import type { BrowserCursorPath, CursorPaint } from '../../domain/browser-automation/agent-cursor'
import type { PageCommand } from '../../domain/browser-automation/page-command'
import { CURSOR_ATTRIBUTE } from '../../domain/browser-automation/page-names'
import { createOverlay, type Overlay } from './overlay'

const FADE_DELAY_MS = 1100
const LABELS = { move: 'Agent', click: 'Agent · click', fill: 'Agent · typing' }

const STYLE = `
  .pointer { position: absolute; top: 0; left: 0; filter: drop-shadow(0 1px 2px #0006); transition: opacity 0.2s }
  svg { display: block; width: 22px; height: 27px; overflow: visible }
  path { fill: #2f6df6; stroke: #fff; stroke-width: 1.5; stroke-linejoin: round }
  .label { position: absolute; left: 16px; top: 22px; padding: 2px 6px; border-radius: 6px; background: #2f6df6;
    color: #fff; font: 600 11px/15px system-ui; white-space: nowrap }
  .ring { position: absolute; left: -15px; top: -15px; box-sizing: border-box; width: 30px; height: 30px;
    border: 2px solid #2f6df6; border-radius: 50%; opacity: 0 }
  @keyframes pulse { from { transform: scale(0.3); opacity: 0.9 } to { transform: scale(1.7); opacity: 0 } }
  @media (prefers-reduced-motion: reduce) { .pointer { transition: none } .ring { animation: none !important } }`

interface Cursor extends Overlay {
  pointer: HTMLElement
  label: HTMLElement
  ring: HTMLElement
  fading?: number
  frame?: number
}

let cursor: Cursor | undefined

/** Shows the user where the agent is. Answers whether they want no motion. */
export function paintCursor({ x, y, cursor: paint }: PageCommand): boolean {
  const { state, path } = paint as CursorPaint
  // Otherwise the earlier journey would go on and pull the pointer back from its new place.
  if (cursor) cancelAnimationFrame(cursor.frame ?? 0)
  if (state === 'clear') {
    clearTimeout(cursor?.fading)
    cursor?.host.remove()
    cursor = undefined
    return false
  }
  // Many pages replace all that is in them.
  if (!cursor?.host.isConnected) cursor = createCursor()
  const { pointer, label, ring } = cursor
  clearTimeout(cursor.fading)
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches
  if (path && !isStill) travel(cursor, path, { x: Number(x), y: Number(y) })
  else place(cursor, Number(x), Number(y))
  // Takes away the `none` that `hideCursor` may have left, so that the style sheet's fade works
  // again.
  pointer.style.transition = ''
  pointer.style.opacity = '1'
  label.textContent = LABELS[state]
  if (state !== 'move') {
    ring.style.animation = 'none'
    // Measuring makes the browser apply `none` first. Without it both assignments would count as
    // one, and a second click would not pulse.
    ring.getBoundingClientRect()
    ring.style.animation = 'pulse 0.55s ease-out'
  }
  // The delay starts to count after the journey: with a path of 400 ms the pointer fades after
  // 1500 ms.
  cursor.fading = window.setTimeout(
    () => {
      pointer.style.opacity = '0'
    },
    FADE_DELAY_MS + (path?.duration ?? 0),
  )
  return isStill
}

/** At once, for a picture of what lies below it. Answers whether it could be seen. */
export function hideCursor(): boolean {
  if (!cursor) return false
  const { pointer, ring } = cursor
  // Read before the styles below change it. The computed value is above 0 while a fade still runs,
  // although the inline one is 0 by then.
  const wasVisible = getComputedStyle(pointer).opacity !== '0'
  clearTimeout(cursor.fading)
  pointer.style.transition = 'none'
  pointer.style.opacity = '0'
  ring.style.animation = 'none'
  return wasVisible
}

function createCursor(): Cursor {
  const overlay = createOverlay(CURSOR_ATTRIBUTE)
  overlay.host.setAttribute('aria-hidden', 'true')
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(STYLE)
  overlay.content.adoptedStyleSheets = [sheet]
  const part = (name: string) => {
    const element = document.createElement('div')
    element.className = name
    return element
  }
  const [pointer, label, ring] = [part('pointer'), part('label'), part('ring')]
  const arrow = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  arrow.setAttribute('viewBox', '0 0 22 27')
  const line = document.createElementNS('http://www.w3.org/2000/svg', 'path')
  line.setAttribute('d', 'M2 2v20l5-5 4 8 4-2-4-8h8Z')
  arrow.append(line)
  pointer.append(ring, arrow, label)
  overlay.content.append(pointer)
  return { ...overlay, pointer, label, ring }
}

function travel(travelling: Cursor, path: BrowserCursorPath, end: { x: number; y: number }): void {
  const start = performance.now()
  const step = () => {
    // Ends a journey whose cursor has been cleared or replaced since.
    if (cursor !== travelling) return
    const passed = Math.min(1, (performance.now() - start) / path.duration)
    // Slow at both ends: a quarter of the time covers 0.125 of the curve, and three quarters cover
    // 0.875.
    const eased = passed < 0.5 ? 2 * passed ** 2 : 1 - (2 - 2 * passed) ** 2 / 2
    // A quadratic Bézier curve, with `by` as its control point. From 0 by 100 to 100, the middle
    // lies at 0 + 50 + 25 = 75.
    const along = (from: number, by: number, to: number) =>
      (1 - eased) ** 2 * from + 2 * eased * (1 - eased) * by + eased ** 2 * to
    place(travelling, along(path.x, path.cx, end.x), along(path.y, path.cy, end.y))
    if (passed < 1) travelling.frame = requestAnimationFrame(step)
  }
  // The first step runs at once, so the pointer does not show at its old place for a frame.
  step()
}

function place({ pointer }: Cursor, x: number, y: number): void {
  pointer.style.transform = `translate(${x}px, ${y}px)`
}
