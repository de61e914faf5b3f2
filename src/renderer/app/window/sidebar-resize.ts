/*
 * Runs the drag of a sidebar's edge from the press to its end. The press captures the pointer and
 * adds the listeners, each move sets a width in the shell's state, and the end takes everything
 * down and saves once. One drag runs at a time for both sidebars, through the shared `endRunning`.
 */
import { toStylePixels } from '../../kit/look/style-pixels'
import { shell } from '../../model/state/shell-store'
import { type SidebarSide, saveSidebarWidths, setSidebarWidth, shownSidebars } from './sidebars'

/** The press, as the browser or React hands it to the handler of the sidebar's edge. */
type EdgePress = Pick<PointerEvent, 'button' | 'clientX' | 'currentTarget' | 'pointerId' | 'preventDefault'>

export function startLeftRailResize(press: EdgePress): void {
  startResize(press, 'left')
}

export function startFileSidebarResize(press: EdgePress): void {
  startResize(press, 'files')
}

/** Terminals keep their size while one of these is set. */
const BODY_CLASSES = { left: 'is-resizing-left-rail', files: 'is-resizing-file-sidebar' }

/**
 * Ends the latest drag. Calling it after that drag is over does nothing.
 */
let endRunning = () => {}

function startResize(press: EdgePress, side: SidebarSide): void {
  if (press.button !== 0) return
  press.preventDefault()
  endRunning()

  // Read now, because `currentTarget` is only set while the press is being handled.
  const { clientX, pointerId } = press
  const edge = press.currentTarget as HTMLElement
  const startWidth = shownSidebars(shell.getState())[side].width
  // The left rail grows as the pointer goes right, the file sidebar as it goes left. From 300, a
  // move of -40 style pixels gives the file sidebar 340 and the left rail 260, before limits.
  const outwards = side === 'left' ? 1 : -1
  const listening = new AbortController()
  const { signal } = listening
  let hasMoved = false

  const move = (event: PointerEvent) => {
    // Counted from the start of the drag, not from the last move, so a pointer that overshoots a
    // limit meets the edge again on its way back.
    const width = startWidth + outwards * toStylePixels(event.clientX - clientX)
    setSidebarWidth(side, width)
    hasMoved ||= shownSidebars(shell.getState())[side].width !== startWidth
  }
  const end = () => {
    // Releasing the capture fires 'lostpointercapture', which is itself an ending. Aborting first
    // removes that listener, and this check stops any later call.
    if (signal.aborted) return
    listening.abort()
    edge.releasePointerCapture(pointerId)
    document.body.classList.remove(BODY_CLASSES[side])
    // A mere click on the edge saves nothing.
    if (hasMoved) saveSidebarWidths()
  }
  endRunning = end

  edge.setPointerCapture(pointerId)
  document.body.classList.add(BODY_CLASSES[side])
  edge.addEventListener('pointermove', move, { signal })
  for (const ending of ['pointerup', 'pointercancel', 'lostpointercapture']) {
    edge.addEventListener(ending, end, { signal })
  }
  addEventListener('blur', end, { signal })
}
