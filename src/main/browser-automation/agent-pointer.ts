import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import {
  type BrowserAutomationCommand,
  CONTROL_STOPPED,
  pointTarget,
} from '../../domain/browser-automation/browser-command'
import type { Point } from '../../domain/browser-automation/frame-offset'
import { pageTools } from '../../shell/browser-pages'
import type { PageInput, PointerPlace } from '../../shell/page-tools'
import { moveBrowserAgentCursor, showBrowserAgentCursor } from './browser-agent-cursor'
import type { EvaluatePage } from './browser-page-evaluator'
import { type DrivenPage, requireActive } from './driven-page'

/** People rest for a moment before they press or drop, and some pages rely on it. At an edge, longer scrolls the page. */
const DWELL_MS = 70
const FARTHEST_MOVE = 2
/** Many elements change their size under the pointer. */
const LONGEST_CHASE_MS = 1500
/** Many lists take a quick movement for a swipe. */
const DRAG_HOLD_MS = 300
const DRAG_STEPS = 8
const DRAG_STEP_MS = 16

interface PressTarget extends PointerPlace {
  /** Of the control at a place in the viewport, and of what lies there itself. */
  ref?: string
  under?: string
}

function measure(command: BrowserAutomationCommand, evaluate: EvaluatePage): Promise<PressTarget> {
  return evaluate({ ...command, action: pointTarget(command) ? 'point' : 'hover' })
}

export async function hoverInPage(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  await moveBrowserAgentCursor(driven.page, await measure(command, evaluate), driven.active)
}

/** Presses an element or a place, unless the page has moved under the pointer. */
export async function clickInPage(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const { page } = driven
  const target = await approach(driven, command, evaluate)
  await showBrowserAgentCursor(page, target, 'click')
  const button = command.button === 'right' ? 'right' : 'left'
  for (let clickCount = 1; clickCount <= (command.count === 2 ? 2 : 1); clickCount++) {
    requireActive(driven, CONTROL_STOPPED)
    await pageTools(page).input(
      mouseEvent('mousePressed', target, { button, clickCount }),
      mouseEvent('mouseReleased', target, { button, clickCount }),
    )
  }
}

/** Takes the pointer to the target, and after it until it stands still. */
async function approach(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<PressTarget> {
  const end = Date.now() + LONGEST_CHASE_MS
  for (let target = await measure(command, evaluate); ; ) {
    await moveBrowserAgentCursor(driven.page, target, driven.active)
    requireActive(driven, CONTROL_STOPPED)
    await Promise.all([sleep(DWELL_MS), driven.sights.keep()])
    requireActive(driven, CONTROL_STOPPED)
    const present = await measure(command, evaluate)
    // Many elements show only under the pointer that they are controls.
    if (pointTarget(command) && present.ref !== target.ref && present.under !== target.under) {
      throw new Error('The page changed under the pointer. Look again before clicking.')
    }
    if (Math.max(Math.abs(present.x - target.x), Math.abs(present.y - target.y)) <= FARTHEST_MOVE)
      return target
    if (Date.now() > end) throw new Error('Element moved during pointer travel. Inspect the page again.')
    target = present
  }
}

/** Works for pages that follow the pointer, and for those that use the drags of the system. */
export async function dragInPage(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const { page, active } = driven
  const tools = pageTools(page)
  const measureStart = (scroll: boolean) =>
    evaluate<PointerPlace>({ action: 'hover', ref: command.ref, scroll })
  await measureStart(true)
  const end = await dropTarget(command, evaluate)
  // Comes last: what was measured last is what may be pressed. Over the end lies by then what is dragged.
  const start = await measureStart(false)
  let intercepted: Protocol.Input.DragData | undefined
  const stopListening = tools.protocol(({ method, params }) => {
    if (method === 'Input.dragIntercepted') {
      intercepted = (params as Protocol.Input.DragInterceptedEvent).data
    }
  })
  let hasEntered = false
  const drag = (type: 'dragEnter' | 'dragOver' | 'drop', { x, y }: Point) =>
    tools.input(['Input.dispatchDragEvent', { type, x, y, data: intercepted }])
  const moveTo = async (place: PointerPlace) => {
    if (!intercepted) return tools.input(mouseEvent('mouseMoved', place, { buttons: 1 }))
    if (!hasEntered) await drag('dragEnter', place)
    hasEntered = true
    // Many lists make room only when the pointer comes over the edge of an item.
    await drag('dragOver', place)
  }
  let isPressed = false
  try {
    await tools.send('Input.setInterceptDrags', { enabled: true })
    const placeAt = (step: number) => placeBetween(start, end, step / DRAG_STEPS)
    await moveBrowserAgentCursor(page, placeAt(0), active)
    requireActive(driven, CONTROL_STOPPED)
    isPressed = true
    await tools.input(mouseEvent('mousePressed', placeAt(0), { buttons: 1 }))
    await sleep(DRAG_HOLD_MS)
    for (let step = 1; step <= DRAG_STEPS; step++) {
      requireActive(driven, CONTROL_STOPPED)
      await showBrowserAgentCursor(page, placeAt(step), 'move')
      await moveTo(placeAt(step))
      await sleep(DRAG_STEP_MS)
    }
    if (intercepted) {
      await moveTo(end)
      await sleep(DWELL_MS)
      requireActive(driven, CONTROL_STOPPED)
      await drag('drop', end)
    }
    requireActive(driven, CONTROL_STOPPED)
    isPressed = false
    await tools.input(mouseEvent('mouseReleased', placeAt(DRAG_STEPS), { buttons: 0 }))
  } finally {
    stopListening()
    if (!page.state.gone) {
      if (isPressed) await tools.input(mouseEvent('mouseReleased', start, { buttons: 0 })).catch(() => {})
      await tools.send('Input.setInterceptDrags', { enabled: false }).catch(() => {})
    }
  }
}

/** Only within one frame that knows the place itself. */
function placeBetween(start: PointerPlace, end: PointerPlace, part: number): PointerPlace {
  const between = (from: Point, to: Point) => ({
    x: from.x + (to.x - from.x) * part,
    y: from.y + (to.y - from.y) * part,
  })
  const isWithin = start.inFrame !== undefined && start.inFrame.frame === end.inFrame?.frame
  const inFrame = isWithin
    ? { frame: start.inFrame!.frame, ...between(start.inFrame!, end.inFrame!) }
    : undefined
  return { ...between(start, end), inFrame }
}

/** Answers what measures the place again, once everything has come into view. */
async function dropTarget(
  { to, x, y }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<PointerPlace> {
  if (to !== undefined) {
    if (x !== undefined || y !== undefined) throw new Error('Drag accepts a target ref or coordinates.')
    await evaluate({ action: 'hover', ref: to, scroll: 'nearest' })
    return evaluate({ action: 'hover', ref: to, scroll: false })
  }
  const point = { x: Number(x), y: Number(y) }
  const isPlace = [x, y].every(side => Number.isFinite(side) && Number(side) >= 0)
  if (!isPlace) throw new Error('Invalid drag coordinates.')
  const viewport = await evaluate<{ width: number; height: number }>({ action: 'viewport' })
  if (point.x >= viewport.width || point.y >= viewport.height) {
    throw new Error('Drag coordinates must be inside the viewport.')
  }
  return point
}

function mouseEvent(
  type: 'mousePressed' | 'mouseReleased' | 'mouseMoved',
  { x, y, inFrame }: PointerPlace,
  details: { button?: 'left' | 'right'; buttons?: number; clickCount?: number },
): PageInput {
  const clickCount = type === 'mouseMoved' ? 0 : 1
  return ['Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount, ...details }, inFrame]
}
