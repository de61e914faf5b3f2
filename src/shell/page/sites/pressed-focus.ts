import { focusedFrame } from '../focused-frame'

/** Later, only the user can have moved the keyboard. */
const SETTLING_MS = 1000
const NEXT_LOOK_MS = 10

/** When the user has last pressed something in the window's page while a site had the keyboard. */
let pressedAt = Number.NEGATIVE_INFINITY
/** What has got the focus by that. */
let held: HTMLElement | undefined
/** An agent's input has the keyboard on purpose. */
let isPaused = false

/**
 * With such a press, Chromium first gives the keyboard to the window's page, which still takes the site for focused and
 * sends the keyboard on there. That often arrives after the pressed element has got the focus, and takes it away again.
 */
export function keepPressedFocus(): void {
  addEventListener(
    'pointerdown',
    () => {
      held = undefined
      pressedAt = focusedFrame() ? performance.now() : Number.NEGATIVE_INFINITY
    },
    true,
  )
  // A key that comes meanwhile is for the pressed element, too.
  addEventListener('keydown', takeBack, true)
  addEventListener(
    'focus',
    event => {
      const [target] = event.composedPath()
      if (!(target instanceof HTMLElement) || target === focusedFrame() || target === held) return
      if (hasSettled()) return
      held = target
      holdFocus(target)
    },
    true,
  )
}

/** What the user has just turned to from a site, though Chromium may still move the keyboard about. */
export function pressedElement(): HTMLElement | undefined {
  return held
}

/** Whether a site may get the keyboard. It stays with what the user has turned to since that was asked for. */
export function leaveFocusToSite(): boolean {
  const { activeElement } = document
  // The page may have put it where the site stands.
  const isInPlace = activeElement instanceof HTMLElement && activeElement.style.anchorName !== ''
  const isFree = isInPlace || (activeElement?.matches('body, controlledframe') ?? true)
  if (!isFree || (held && focusedFrame())) return false
  held = undefined
  return true
}

/** Lets the keyboard be elsewhere until the answer is called. It leaves from where the user has last pressed. */
export function pausePressedFocus(): () => void {
  takeBack()
  isPaused = true
  return () => {
    isPaused = false
  }
}

function holdFocus(element: HTMLElement): void {
  setTimeout(() => {
    if (held !== element) return
    takeBack()
    if (isPaused || (isFocused(element) && !hasSettled())) holdFocus(element)
    else held = undefined
  }, NEXT_LOOK_MS)
}

function takeBack(): void {
  if (isPaused) return
  // The user may have pressed a site that lies below the pointer.
  if (focusedFrame()?.matches('controlledframe:not(:hover)')) held?.focus({ preventScroll: true })
}

function isFocused(element: HTMLElement): boolean {
  return (element.getRootNode() as Document | ShadowRoot).activeElement === element
}

function hasSettled(): boolean {
  return performance.now() - pressedAt > SETTLING_MS
}
