/*
 * Builds the search items from two small catalogs, a German one for display and an English one for
 * extra keywords, and checks titles, keywords, order and the left out row.
 */
import { expect, test } from 'vitest'
import { settingsSearchItems } from './settings-index'

/**
 * Keys without a text all give "Other", so many rows share one label.
 */
const catalog = (texts: Record<string, string>) => (key: string) => texts[key] ?? 'Other'
const english = catalog({
  'settings.title': 'Settings',
  'settings.tabs.terminal': 'Terminal',
  'settings.rows.terminal.cursor.label': 'Cursor',
  'settings.rows.terminal.cursor.keywords': 'caret, block',
})
const german = catalog({
  'settings.title': 'Einstellungen',
  'settings.tabs.terminal': 'Terminal',
  'settings.rows.terminal.cursor.label': 'Marke',
  'settings.rows.terminal.cursor.keywords': 'Strich, ,block,Marke',
})

test('settings are found by their own words and by English ones, each word once', () => {
  const items = settingsSearchItems(german, english, id => id !== 'terminal.font')
  const item = (id: string) => items.find(item => item.id === id)!

  // The blank keyword is dropped, "Marke" goes because it is the title, and the English "block"
  // repeats the German one.
  expect(item('setting:terminal.cursor')).toMatchObject({
    title: 'Marke',
    subtitle: 'Einstellungen › Terminal',
    keywords: ['Strich', 'block', 'Cursor', 'caret'],
    action: { tab: 'terminal', settingId: 'terminal.cursor' },
  })
  // The English "Terminal" is missing as it equals the title, and the many "Other" labels shrink
  // to one.
  expect(item('settings:terminal').keywords).toEqual(['preferences', 'Settings', 'Other', 'Marke'])
  expect(item('setting:appearance.language').keywords).toEqual(expect.arrayContaining(['言語', '한국어']))
  expect(item('setting:terminal.font')).toBeUndefined()
  expect(items.indexOf(item('settings:application'))).toBeLessThan(
    items.indexOf(item('setting:appearance.language')),
  )
})
