/*
 * Checks that a name search ranks the best names first. Lists are reversed before sorting, so a
 * ranking that left entries tied would keep them backwards and fail.
 */
import { expect, test } from 'vitest'
import { fileRanking } from './file-search'

test.each([
  ['tab', ['src/Tab', 'tab.tsx', 'table.ts', 'view-tab.ts', 'tabs/index.ts'], 'other.ts'],
  [' view  TAB ', ['tab.view.ts', 'view/tab.ts', 'view/tab/index.ts'], 'tab.ts'],
  ['src/tab', ['src/tab.ts', 'src/tabs/index.ts'], 'lib/tab.ts'],
  ['über', ['U\u0308ber.md'], 'uber.md'],
])('"%s" finds the best names first', (query, bestFirst, unfit) => {
  const rank = fileRanking(query)
  expect(bestFirst.toReversed().sort((a, b) => rank(a)! - rank(b)!)).toEqual(bestFirst)
  expect(bestFirst.map(rank)).not.toContain(undefined)
  expect(rank(unfit)).toBeUndefined()
})
