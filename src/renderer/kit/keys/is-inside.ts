/** Whether an event has come from such an element, or from anything in it. */
export function isInside({ target }: Event, selector: string): boolean {
  return target instanceof Element && target.closest(selector) !== null
}
