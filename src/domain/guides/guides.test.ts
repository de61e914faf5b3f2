import { expect, test } from 'vitest'
import { en } from '../../locales/en'
import { DEFAULT_KEYBINDINGS, type Keybindings } from '../shortcuts/command-registry'
import { BROWSER_GUIDE_STEPS } from './browser-guide'
import { guideCardPosition, unionGuideRects } from './guide-card-position'
import { type ProductGuideStep, productGuideShortcuts, productGuideSteps } from './product-guide'

const stepsFor = (changed: Partial<Keybindings>, isMac: boolean) =>
  productGuideSteps(productGuideShortcuts({ ...DEFAULT_KEYBINDINGS, ...changed }, { isMac, language: 'en' }))

const keysOf = (steps: ProductGuideStep[]) =>
  steps.find(({ id }) => id === 'keyboard')!.rows!.map(({ term }) => term)

test.each([
  ['a Mac', true, {}, ['⌥⌘', '⌥⌘1–9', '⌥⌘←↓↑→', '⌘1–9', '⇧⌘[ ]', '⌥⌘, .']],
  [
    'another keyboard',
    false,
    {},
    ['Super+Alt', 'Super+Alt+1–9', 'Super+Alt+←↓↑→', 'Super+1–9', 'Super+Shift+[ ]', 'Super+Alt+, .'],
  ],
  [
    'changed shortcuts',
    true,
    { 'agent-5': 'Ctrl+5', 'focus-up': 'Ctrl+U', 'next-tab': 'Meta+Alt+]' },
    ['⌥⌘', '⌥⌘1 … ⌥⌘9', '⌥⌘← ⌥⌘↓ ⌃U ⌥⌘→', '⌘1–9', '⇧⌘[ ⌥⌘]', '⌥⌘, .'],
  ],
] as const)('the tour names the keys of %s', (_name, isMac, changed, keys) => {
  expect(keysOf(stepsFor(changed, isMac))).toEqual(keys)
})

test('every text of the tours is in the catalog', () => {
  const textOf = (key: string) =>
    key.split('.').reduce<unknown>((group, name) => (group as Record<string, unknown>)?.[name], en)
  const keys = [...stepsFor({}, true), ...BROWSER_GUIDE_STEPS].flatMap(step => [
    ...[step.titleKey, step.bodyKey, step.exampleKey ?? [], step.noteKey ?? []].flat(),
    ...(step.rows ?? []).flatMap(row => [row.detailKey, row.keyboard ? [] : row.term].flat()),
  ])
  expect(keys.filter(key => typeof textOf(key) !== 'string')).toEqual([])
  expect(new Set(keys).size).toBeGreaterThan(80)
})

const card = { width: 360, height: 240 }
const viewport = { width: 1200, height: 800 }

test.each([
  ['where it is wanted', { left: 20, top: 100, width: 260, height: 300 }, 'right', { left: 294, top: 130 }],
  ['where there is room', { left: 500, top: 700, width: 100, height: 40 }, 'bottom', { left: 370, top: 446 }],
  ['in the space that just fits', { left: 386, top: 0, width: 9, height: 9 }, 'left', { left: 12, top: 12 }],
  ['not where it would touch', { left: 385, top: 0, width: 9, height: 9 }, 'left', { left: 408, top: 12 }],
  ['over a target that fills the window', { left: 0, top: 0, ...viewport }, 'top', { left: 420, top: 12 }],
  ['in the middle without a target', null, 'top', { left: 420, top: 280 }],
] as const)('the card stands %s', (_where, target, side, position) => {
  expect(guideCardPosition(target, card, viewport, side)).toEqual(position)
})

test('what cannot be seen is not pointed out', () => {
  const hidden = { left: 0, top: 0, width: 0, height: 20 }
  expect(unionGuideRects([hidden])).toBeNull()
  const rects = [
    hidden,
    { left: 10, top: 20, width: 5, height: 5 },
    { left: 30, top: 10, width: 10, height: 5 },
  ]
  expect(unionGuideRects(rects)).toEqual({ left: 10, top: 10, width: 30, height: 15 })
})
