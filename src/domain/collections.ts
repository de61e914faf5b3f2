export function toggleSetMember<Value>(set: ReadonlySet<Value>, value: Value): Set<Value> {
  const toggled = new Set(set)
  if (!toggled.delete(value)) toggled.add(value)
  return toggled
}

/** Makes the key the newest of the map, which lets go of its oldest ones beyond the limit. */
export function putNewest<Key, Value>(map: Map<Key, Value>, key: Key, value: Value, limit: number): void {
  map.delete(key)
  map.set(key, value)
  while (map.size > limit) map.delete(map.keys().next().value!)
}

/** The same in a copy. */
export function setBoundedLru<Key, Value>(
  map: ReadonlyMap<Key, Value>,
  key: Key,
  value: Value,
  limit: number,
): Map<Key, Value> {
  const copy = new Map(map)
  putNewest(copy, key, value, limit)
  return copy
}
