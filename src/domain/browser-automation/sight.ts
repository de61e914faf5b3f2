/** What a page looks like: a number for the colour of each pixel. */
export interface Sight {
  width: number
  height: number
  pixels: Uint32Array
}

/** What an action has done to the look of a page. What is `restless` moves without it, or did so before the press. */
export type SeenChange = 'none' | 'restless' | 'some' | 'unseen'

/** Where pixels differ: the first and last column in each tile. */
type ChangedTiles = ReadonlyMap<number, readonly [first: number, last: number]>

const TILE_EDGE = 8
/** Tiles beside one another have numbers beside one another, and so many lie between two rows. */
const ROW_OF_TILES = 1000
/** In small pictures. */
const CARET_WIDTH = 3

/** Compares the last sight before an action with the first one after it. The others show what is restless. */
export function seenChange(before: readonly Sight[], after: readonly Sight[], hasCaret: boolean): SeenChange {
  const [last, first] = [before.at(-1), after[0]]
  if (!last || !first) return 'unseen'
  if ([...before, ...after].some(({ width, height }) => width !== last.width || height !== last.height)) {
    return 'some'
  }
  const isNothing = (tiles: ChangedTiles) => tiles.size === 0 || (hasCaret && widthOf(tiles) <= CARET_WIDTH)
  const changed = changedTiles(last, first)
  if (isNothing(changed)) return 'none'
  const restless = new Set([before, after].flatMap(restlessTiles))
  return isNothing(new Map([...changed].filter(([tile]) => !restless.has(tile)))) ? 'restless' : 'some'
}

/** With those around them, to which whatever moves comes next. */
function restlessTiles(sights: readonly Sight[]): number[] {
  const tiles = sights.slice(1).flatMap((sight, index) => [...changedTiles(sights[index]!, sight).keys()])
  return tiles.flatMap(tile =>
    [-ROW_OF_TILES, 0, ROW_OF_TILES].flatMap(row => [tile + row - 1, tile + row, tile + row + 1]),
  )
}

function changedTiles({ width, pixels }: Sight, other: Sight): ChangedTiles {
  const tiles = new Map<number, [number, number]>()
  for (let index = 0; index < pixels.length; index++) {
    if (pixels[index] === other.pixels[index]) continue
    const column = index % width
    const row = Math.floor(index / width)
    const tile = Math.floor(row / TILE_EDGE) * ROW_OF_TILES + Math.floor(column / TILE_EDGE)
    const [first, last] = tiles.get(tile) ?? [column, column]
    tiles.set(tile, [Math.min(first, column), Math.max(last, column)])
  }
  return tiles
}

function widthOf(tiles: ChangedTiles): number {
  const columns = [...tiles.values()].flat()
  return Math.max(...columns) - Math.min(...columns) + 1
}
