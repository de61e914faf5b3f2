export function toggleSetMember<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const toggled = new Set(set)
  if (!toggled.delete(value)) toggled.add(value)
  return toggled
}

/** A copy with the key as its newest, and without the oldest ones beyond the limit. */
export function setBoundedLru<Key, Value>(
  map: ReadonlyMap<Key, Value>,
  key: Key,
  value: Value,
  limit: number,
): Map<Key, Value> {
  const others = [...map].filter(([other]) => other !== key)
  return new Map([...others, [key, value] as const].slice(-limit))
}
