/** Puts an item directly before or after another one, whether it was in the list already or not. */
export function placeBeside<Item extends { id: string }>(
  items: readonly Item[],
  item: Item,
  targetId: string,
  before: boolean,
): Item[] {
  if (item.id === targetId) return [...items]
  return items.flatMap(other => {
    if (other.id === item.id) return []
    if (other.id !== targetId) return [other]
    return before ? [item, other] : [other, item]
  })
}
