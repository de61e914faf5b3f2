import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'

const TURN = 2000

/** Sorts as `toSorted` does, but lets other work in between: a folder can hold more than 100,000 files. */
export async function sortInTurns<Item>(
  items: readonly Item[],
  compare: (a: Item, b: Item) => number,
): Promise<Item[]> {
  if (items.length <= TURN) {
    await othersHadTheirTurn()
    return items.toSorted(compare)
  }
  const middle = items.length >> 1
  const first = await sortInTurns(items.slice(0, middle), compare)
  const second = await sortInTurns(items.slice(middle), compare)
  const merged: Item[] = []
  for (let a = 0, b = 0; merged.length < items.length; ) {
    if (merged.length % TURN === 0) await othersHadTheirTurn()
    const takeFirst = b === second.length || (a < first.length && compare(first[a]!, second[b]!) <= 0)
    merged.push(takeFirst ? first[a++]! : second[b++]!)
  }
  return merged
}
