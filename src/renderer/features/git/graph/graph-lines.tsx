/*
 * Draws the graph's lanes as one SVG as tall as all rows together: first a path for each edge,
 * then a glyph for each commit, so that glyphs cover the line ends. A row's index gives the height
 * and a lane's number gives the horizontal place and the colour, by the small functions at the end
 * that edges and glyphs share.
 */
import {
  type GraphEdge,
  type GraphLayout,
  type GraphRow,
  relatedCommitIds,
} from '../../../../domain/git/git-graph-layout'
import { classNames } from '../../../kit/look/class-names'

/**
 * In pixels. The list takes its row height from here as well, so change it only here.
 */
export const GIT_GRAPH_ROW_HEIGHT = 48
const GIT_GRAPH_LANE_WIDTH = 22
const GIT_GRAPH_LANE_COLORS = [
  '#2fc7a1',
  '#4aa8ff',
  '#bd65e8',
  '#e7b743',
  '#ef6c78',
  '#55c5d8',
  '#8fc45a',
  '#ef8c45',
]
/** How far a line runs straight before it bends to another lane. */
const BEND = 17

/** The lanes, with a glyph for each commit. */
export function GraphLines({ layout, selectedId }: { layout: GraphLayout; selectedId: string | null }) {
  const { rows } = layout
  // Decides which glyphs are highlighted. Edges decide for themselves, by whether they start or
  // end at the selected commit.
  const related = relatedCommitIds(
    rows.map(({ commit }) => commit),
    selectedId,
  )

  return (
    <svg
      className={classNames('graph-lines', { 'has-selection': selectedId !== null })}
      width={graphWidth(layout)}
      height={rows.length * GIT_GRAPH_ROW_HEIGHT}
      aria-hidden="true"
    >
      {rows.flatMap(({ commit, edges }, index) =>
        edges.map(edge => (
          <path
            key={`${commit.id} ${edge.from} ${edge.to}`}
            className={classNames(`is-${edge.kind}`, {
              'is-highlighted': edge.sourceId === selectedId || edge.targetId === selectedId,
            })}
            d={curve(edge, index)}
            stroke={gitGraphLaneColor(edge.from)}
          />
        )),
      )}
      {rows.map((row, index) => (
        <GitCommitNodeGlyph
          key={row.commit.id}
          row={row}
          index={index}
          highlighted={related.has(row.commit.id)}
        />
      ))}
    </svg>
  )
}

/**
 * At least 70 pixels: lanes 0 and 1 would need 68, while a highest lane of 2 gives 3 * 22 + 24 =
 * 90.
 */
export function graphWidth({ maxLane }: GraphLayout): number {
  return Math.max(70, (maxLane + 1) * GIT_GRAPH_LANE_WIDTH + 24)
}

function GitCommitNodeGlyph({
  row,
  index,
  highlighted,
}: {
  row: GraphRow
  index: number
  highlighted: boolean
}) {
  const [x, y, color] = [gitGraphLaneX(row.lane), rowY(index), gitGraphLaneColor(row.lane)]
  const parents = row.commit.parentIds.length
  // A square stands for a commit without parents, a circle for others, slightly larger with two or
  // more parents.
  const kind = parents === 0 ? 'root' : parents === 1 ? 'commit' : 'merge'
  const className = classNames(`graph-node is-${kind}`, { 'is-highlighted': highlighted })

  return kind === 'root' ? (
    <rect className={className} color={color} x={x - 4.5} y={y - 4.5} width={9} height={9} rx={2} />
  ) : (
    <circle className={className} color={color} cx={x} cy={y} r={kind === 'merge' ? 5.5 : 5} />
  )
}

/**
 * Runs from the middle of its row to the middle of the next. From lane 0 to lane 1 in row 0 it is
 * "M18 24C18 41 40 55 40 72". The control points lie straight below the start and above the end,
 * so the line leaves and arrives upright.
 */
function curve({ from, to }: GraphEdge, index: number): string {
  const [x1, y1, x2, y2] = [gitGraphLaneX(from), rowY(index), gitGraphLaneX(to), rowY(index + 1)]
  return `M${x1} ${y1}C${x1} ${y1 + BEND} ${x2} ${y2 - BEND} ${x2} ${y2}`
}

/**
 * The middle of the row: 24 for the first, 72 for the second.
 */
function rowY(index: number): number {
  return (index + 0.5) * GIT_GRAPH_ROW_HEIGHT
}

function gitGraphLaneX(lane: number): number {
  return 18 + lane * GIT_GRAPH_LANE_WIDTH
}

/**
 * Colours repeat after the last, so lane 8 looks like lane 0.
 */
function gitGraphLaneColor(lane: number): string {
  return GIT_GRAPH_LANE_COLORS[lane % GIT_GRAPH_LANE_COLORS.length]!
}
