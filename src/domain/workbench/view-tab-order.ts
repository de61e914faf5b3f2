import { placeBeside } from '../workspaces/place-beside'

/** The keys of all view tabs. Groups keep the layout's order, which all clients share, among the others. */
export function arrangeViewTabs(
  storedOrder: readonly string[],
  groupIds: readonly string[],
  otherKeys: readonly string[],
): string[] {
  const groups = [...groupIds]
  const order = orderedViewTabs(storedOrder, [...groupIds, ...otherKeys])
  return order.map(key => (otherKeys.includes(key) ? key : groups.shift()!))
}

/** The tabs that exist, in the user's order; those without a place in it come last. */
function orderedViewTabs(storedOrder: readonly string[], currentIds: readonly string[]): string[] {
  const current = new Set(currentIds)
  const placed = storedOrder.filter(id => current.has(id))
  return [...new Set([...placed, ...currentIds])]
}

/** The order after a tab was dropped beside another. Dropped where it stands, the stored order stays as it is. */
export function moveInViewTabOrder(
  storedOrder: readonly string[],
  currentIds: readonly string[],
  movedId: string,
  targetId: string,
  before: boolean,
): readonly string[] {
  const order = orderedViewTabs(storedOrder, currentIds)
  if (movedId === targetId || !order.includes(targetId)) return order
  const tabs = order.map(id => ({ id }))
  const moved = placeBeside(tabs, { id: movedId }, targetId, before).map(({ id }) => id)
  return moved.every((id, index) => id === order[index]) ? storedOrder : moved
}
