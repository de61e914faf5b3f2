import type { GitCommit } from './git-records'

export interface GraphLayout {
  rows: GraphRow[]
  maxLane: number
}

export interface GraphRow {
  commit: GitCommit
  lane: number
  edges: GraphEdge[]
}

/** From a lane at the height of its row to a lane at the height of the next. */
export interface GraphEdge {
  /** A continuation carries another commit's line past the row. */
  kind: 'parent' | 'continuation'
  from: number
  to: number
  sourceId: string
  targetId: string
}

/** No more are drawn side by side. A single commit can have thousands of parents. */
const MOST_LANES = 100

/** Each commit must stand before its parents. */
export function buildGraphLayout(commits: readonly GitCommit[]): GraphLayout {
  // Each open lane holds the id of the commit that it waits for. The tip of a branch opens one at the left.
  const withLaneFor = (commit: GitCommit | undefined, wanted: string[]) => {
    const open = wanted.slice(0, MOST_LANES)
    return !commit || open.includes(commit.id) ? open : [commit.id, ...open]
  }
  let lanes = withLaneFor(commits[0], [])
  let maxLane = 0

  const rows = commits.map((commit, index) => {
    const before = lanes
    const lane = before.indexOf(commit.id)
    const parentIds = [...new Set(commit.parentIds.slice(0, MOST_LANES))]
    const after = before.toSpliced(lane, 1, ...parentIds.filter(id => !before.includes(id)))
    // Edges end where the next row has their lanes, which is further right if it is a tip.
    lanes = withLaneFor(commits[index + 1], after)
    maxLane = Math.max(maxLane, lanes.length - 1)
    const edges = before.flatMap((sourceId, from) => {
      const kind: GraphEdge['kind'] = from === lane ? 'parent' : 'continuation'
      const targetIds = (from === lane ? parentIds : [sourceId]).filter(id => lanes.includes(id))
      return targetIds.map(targetId => ({ kind, from, to: lanes.indexOf(targetId), sourceId, targetId }))
    })
    return { commit, lane, edges }
  })
  return { rows, maxLane }
}

/** The selected commit with its parents and children. */
export function relatedCommitIds(commits: readonly GitCommit[], selectedId: string | null): Set<string> {
  if (selectedId === null) return new Set()
  const parentIds = commits.find(({ id }) => id === selectedId)?.parentIds ?? []
  const children = commits.filter(commit => commit.parentIds.includes(selectedId))
  return new Set([selectedId, ...parentIds, ...children.map(({ id }) => id)])
}
