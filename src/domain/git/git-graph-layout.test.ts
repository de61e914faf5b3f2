import fc from 'fast-check'
import { expect, test } from 'vitest'
import { buildGraphLayout } from './git-graph-layout'
import type { GitCommit } from './git-records'

test.each([
  // "MAB" is the commit M with the parents A and B. A row is its lane, then its edges; "|" marks a continuation.
  ['a linear history', 'CB BA A', ['0: 0>0', '0: 0>0', '0: '], 0],
  ['a merge', 'MAB AR BR R', ['0: 0>0 0>1', '0: 0>0 1|1', '1: 0|0 1>0', '0: '], 1],
  ['two tips', 'AR BR R', ['0: 0>1', '0: 0>0 1|0', '0: '], 1],
])('%s', (_, history, expected, maxLane) => {
  const commits = history.split(' ').map(([id, ...parentIds]) => ({ id, parentIds }) as GitCommit)
  const layout = buildGraphLayout(commits)
  const rows = layout.rows.map(({ lane, edges }) => {
    return `${lane}: ${edges.map(({ kind, from, to }) => `${from}${kind === 'parent' ? '>' : '|'}${to}`).join(' ')}`
  })
  expect([rows, layout.maxLane]).toEqual([expected, maxLane])
})

test('whoever follows a line from a commit arrives at its parent', () => {
  const distancesToParents = fc.array(fc.integer({ min: 1, max: 8 }), { maxLength: 3 })
  fc.assert(
    fc.property(fc.array(distancesToParents, { maxLength: 300, size: 'medium' }), history => {
      const commits = history.map(
        (distances, index) =>
          ({ id: `${index}`, parentIds: distances.map(by => `${index + by}`) }) as GitCommit,
      )
      const { rows, maxLane } = buildGraphLayout(commits)
      rows.forEach(({ commit, lane, edges }, start) => {
        const ends = edges
          .filter(({ from }) => from === lane)
          .map(({ to, targetId }) => {
            for (const row of rows.slice(start + 1)) {
              if (to === row.lane) return row.commit.id
              to = row.edges.find(({ from }) => from === to)!.to
            }
            return Number(targetId) >= rows.length ? targetId : 'nowhere'
          })
        expect(ends).toEqual([...new Set(commit.parentIds)])
        expect(Math.max(lane, ...edges.map(({ to }) => to))).toBeLessThanOrEqual(maxLane)
      })
    }),
  )
})

test('commits with thousands of parents leave the graph as wide as a window can draw', () => {
  const parentsOf = (index: number) => [
    `${index + 1}`,
    ...Array.from({ length: 1000 }, (_, parent) => `${index} ${parent}`),
  ]
  const commits = Array.from(
    { length: 300 },
    (_, index) => ({ id: `${index}`, parentIds: parentsOf(index) }) as GitCommit,
  )
  const { rows, maxLane } = buildGraphLayout(commits)
  expect(maxLane).toBeLessThanOrEqual(100)
  expect(rows.every(({ lane, edges }) => lane >= 0 && edges.every(({ to }) => to >= 0))).toBe(true)
})
