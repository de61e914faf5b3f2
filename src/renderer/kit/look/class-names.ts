/** An element's classes: its own, and the names of the states that hold. */
export function classNames(own: string, states: Record<string, boolean>): string {
  return [own, ...Object.keys(states).filter(name => states[name])].join(' ')
}
