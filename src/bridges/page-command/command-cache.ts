const resets: (() => void)[] = []

/** Remembers what was found out about each element until the command has ended. */
export function cachedForCommand<Value>(find: (element: Element) => Value): (element: Element) => Value {
  let found = new Map<Element, Value>()
  resets.push(() => {
    found = new Map()
  })
  return element => {
    const known = found.get(element)
    if (known !== undefined) return known
    const value = find(element)
    found.set(element, value)
    return value
  }
}

/** The page may change between two commands, and what it has removed must not be held. */
export function forgetFindings(): void {
  for (const reset of resets) reset()
}
