import { test } from 'vitest'
import type { Catalog } from './catalog'

test('the compiler compares a catalog with English', () => {
  const french = (_: Catalog<'fr'>['app']['reviews']) => {}
  const korean = (_: Catalog<'ko'>['app']['reviews']) => {}
  const labels = { terminal: 'Terminal', interactiveShell: 'Shell', browser: 'Browser' }
  const count = '{{count}} ⋯'

  french({ ...labels, fileCount_one: count, fileCount_many: count, fileCount_other: count })
  korean({ ...labels, fileCount_other: count })
  // @ts-expect-error French has a form for millions.
  french({ ...labels, fileCount_one: count, fileCount_other: count })
  // @ts-expect-error Korean has no singular.
  korean({ ...labels, fileCount_one: count, fileCount_other: count })
  // @ts-expect-error The text does not say how many.
  korean({ ...labels, fileCount_other: '⋯' })
})
