/** The item one step on, round the ends. A current item that is not listed steps in from outside. */
export function cyclicNeighbour<Item extends { id: string }>(
  items: readonly Item[],
  currentId: string | null,
  direction: 1 | -1,
): Item | null {
  const index = items.findIndex(({ id }) => id === currentId)
  const start = index < 0 && direction < 0 ? items.length : index
  return items[(start + direction + items.length) % items.length] ?? null
}
