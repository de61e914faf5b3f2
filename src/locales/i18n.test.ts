/*
 * Checks how i18n.ts chooses, fills and switches texts, using small stand-by catalogs in place of
 * the real translations while English stays the real one. Most tests share one i18n instance, so a
 * hook loads the catalogs and returns to English before each of them. The table covers fallback,
 * plural forms and number formats; the tests after it cover literal values, Chinese spacing,
 * unknown keys, switch events, overlapping switches and a catalog that fails to load. Expected
 * English strings come from the real English catalog, so rewording it there can break tests here.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  AVAILABLE_LANGUAGE_CODES,
  englishT,
  i18n,
  loadCatalog,
  setLanguage,
  switchLanguage,
  t,
  textPieces,
} from './i18n'

// Vitest moves this call above the imports, so i18n.ts already sees these catalogs when it first
// runs. For the same reason the factory builds everything inside itself: variables declared at the
// top of the test file would not be ready yet. Each catalog holds just the texts that some test
// needs, and whatever it lacks is answered in English.
vi.mock('./catalogs', () => {
  const fr = {
    common: { actions: { save: '', cancel: 'Annuler' } },
    settings: { title: 'Réglages' },
    app: {
      confirm: {
        tabCount_one: '{{count}} onglet',
        tabCount_many: '{{count}} d’onglets',
        tabCount_other: '{{count}} onglets',
      },
    },
    files: { explorer: { status: { items_other: '{{count, number}} éléments' } } },
  }
  // The number format in this placeholder shows that grouping follows the language: 1234 becomes
  // 1.234 here and 1,234 in English.
  const de = { common: { time: { days: '{{value, number}} T.' } } }
  // A loader that rejects stands for a catalog that cannot be fetched. The language still counts
  // as available, because i18n.ts asks only whether its code is a key of CATALOGS.
  const ja = () => Promise.reject(new Error('The file is gone'))
  // The spaces around the tag are part of the text. Whether they survive depends on the value that
  // lands between them, which the Chinese spacing test checks.
  const zhHans = { shell: { workspaceFolder: { browsingOn: '浏览 <strong>{{machine}}</strong> 上的目录' } } }
  // Korean is available but has no texts at all, so it shows the fallback for a whole language: a
  // count of 1 gives the English "1 tab".
  const catalogs = { ko: {}, 'zh-Hans': zhHans, fr, de }
  // Each catalog is wrapped in an async function because loadCatalog calls the entry and awaits
  // its result.
  const loaders = Object.entries(catalogs).map(([code, texts]) => [code, async () => texts])
  // The Japanese entry joins after the wrapping, since it is already a loader and not a set of
  // texts.
  return { CATALOGS: { ...Object.fromEntries(loaders), ja } }
})

// The language and the loaded catalogs outlive a single test, so each test needs this known start.
beforeEach(async () => {
  // Only the first run really loads; later ones return early because the bundles are there.
  // Japanese is left out since its load fails and would log an error before each test.
  await Promise.all(AVAILABLE_LANGUAGE_CODES.filter(code => code !== 'ja').map(loadCatalog))
  // Going back to English comes last and takes effect at once, so a test that expects a French or
  // Chinese text has to switch by itself.
  setLanguage('en')
})

// Each row gives a language, the expected text and a function that asks for it. The rows cover
// texts present in the language, texts taken from English, and the plural form chosen for a count.
describe('a text follows the language and the count', () => {
  // The text is asked for through a function because t reads the language when it is called; a
  // plain string here would be made while the table is built, before the row's language is set.
  // French puts 0 and 1.5 in the same form as 1, whereas English uses "tabs" for both, and a
  // million has a French form of its own. The last row mixes languages on purpose: each text named
  // inside another one is looked up separately, so "Réglages" is French and the parts missing from
  // the French catalog are English.
  const cases: [language: string, expected: string, write: () => string][] = [
    ['en', 'Save', () => t('common.actions.save')],
    ['fr', 'Annuler', () => t('common.actions.cancel')],
    ['fr', 'Save', () => t('common.actions.save')],
    ['fr', 'Close', () => t('common.actions.close')],
    ['fr', 'Cancel', () => englishT('common.actions.cancel')],
    ['en', '0 tabs', () => t('app.confirm.tabCount', { count: 0 })],
    ['en', '1 tab', () => t('app.confirm.tabCount', { count: 1 })],
    ['en', '1.5 tabs', () => t('app.confirm.tabCount', { count: 1.5 })],
    ['fr', '0 onglet', () => t('app.confirm.tabCount', { count: 0 })],
    ['fr', '1.5 onglet', () => t('app.confirm.tabCount', { count: 1.5 })],
    ['fr', '1000000 d’onglets', () => t('app.confirm.tabCount', { count: 1_000_000 })],
    ['ko', '1 tab', () => t('app.confirm.tabCount', { count: 1 })],
    ['en', '1,234d', () => t('common.time.days', { value: 1234 })],
    ['de', '1.234 T.', () => t('common.time.days', { value: 1234 })],
    ['en', '1 commit · 2 worktrees', () => t('files.graph.summary', { commits: 1, worktrees: 2 })],
    ['en', 'Working 3', () => t('agents.monitor.working', { count: 3 })],
    [
      'fr',
      'Réglages > Application > Terminate local backend and quit',
      () => t('guide.product.sessions.stopEverything.detail'),
    ],
  ]

  test.each(cases)('%s: %s', (language, expected, write) => {
    // The switch has to come before write(), and needs no await because setLanguage is finished
    // when it returns.
    setLanguage(language)
    expect(write()).toBe(expected)
  })
})

// Values come from users and machines, so they may contain anything that has a meaning in a text.
// References to other texts are resolved while the pattern is looked up, before values go in,
// which is why a name that looks like a reference stays as typed.
test('a value is shown as it is, whatever it looks like', () => {
  // One sample for each kind of syntax: a reference to another text, a tag, a placeholder, and the
  // sequence that String.replace would expand to the matched part if it were used as a replacement
  // string.
  for (const name of ['$t(main.quit.detail)', '<strong>x</strong>', '{{name}}', '$&']) {
    expect(t('app.sidebar.close', { name })).toBe(`Close ${name}`)
    // The tag written in the catalog becomes the piece's tag name, while a tag inside the value
    // stays ordinary text within that piece. A reader of the pieces can thus style the name
    // without parsing it.
    expect(textPieces('files.workbench.readyToSplit', { title: name })).toEqual([
      { text: '' },
      { tag: 'strong', text: name },
      { text: ' ready to split' },
    ])
  }
})

// Both rows use the same catalog text, which has a space on either side of the tag. With "vm" both
// spaces stay; with a Chinese machine name both disappear, so the sentence runs on without gaps.
test.each([
  ['这台电脑', '浏览|这台电脑|上的目录'],
  ['vm', '浏览 |vm| 上的目录'],
])('Chinese is parted by spaces from %s only if that is not Chinese', (machine, expected) => {
  setLanguage('zh-Hans')
  const pieces = textPieces('shell.workspaceFolder.browsingOn', { machine })
  // Joining with a bar marks the borders between pieces, so the expected string shows exactly
  // which piece keeps a space.
  expect(pieces.map(({ text }) => text).join('|')).toBe(expected)
})

// Without a count no plural suffix is added, so a text that exists only in plural forms is as
// unknown as a misspelt key. The two expect-error lines also guard the types: type checking fails
// if either call ever becomes valid.
test('a key without a text is answered with itself', () => {
  // @ts-expect-error The compiler knows every key.
  expect(t('common.actions.explode')).toBe('common.actions.explode')
  // @ts-expect-error A plural text needs its count.
  expect(t('app.confirm.tabCount')).toBe('app.confirm.tabCount')
})

// Nothing is awaited here, so an event that came later would be missing from the list. The
// listener also reads a text, which proves that the new language is already in force when the
// event fires.
test('a switch is done when the call returns, and only a switch is told', () => {
  const told: string[] = []
  const listener = () => told.push(`${i18n.language}: ${t('settings.title')}`)
  i18n.on('languageChanged', listener)
  // Starting from English, the first "fr" switches and the second changes nothing. "zh-Hans"
  // switches; "zh-hans" differs in case, matches no code and so means English, which is a switch
  // again. "pt" has no catalog and also means English, which is already set. Five calls therefore
  // give three events.
  for (const code of ['fr', 'fr', 'zh-Hans', 'zh-hans', 'pt']) setLanguage(code)
  // The instance is shared with the other tests, so the listener must go.
  i18n.off('languageChanged', listener)

  // The order is that of LANGUAGES, not that of the catalogs: the mock adds Japanese last, yet it
  // stands before French here. English is included although it has no entry in CATALOGS.
  expect(AVAILABLE_LANGUAGE_CODES).toEqual(['en', 'ko', 'zh-Hans', 'ja', 'fr', 'de'])
  // The Chinese catalog has no settings title, hence the English word beside that language.
  expect(told).toEqual(['fr: Réglages', 'zh-Hans: Settings', 'en: Settings'])
})

// The shared instance has its catalogs loaded already, so this test needs one that has loaded
// nothing but English. Only then can it show that switchLanguage waits for the texts before it
// announces the language.
test('a language is shown from its first moment in its own words, and the last switch wins', async () => {
  // Emptying the module cache makes the next import run i18n.ts again, with its own instance,
  // pattern cache and switch counter. The mocked catalogs still apply.
  vi.resetModules()
  const fresh = await import('./i18n')
  const shown: string[] = []
  // The title is read inside the event. Had the switch come before the French texts, the first
  // entry would be the English "Settings".
  fresh.i18n.on('languageChanged', () => shown.push(fresh.t('settings.title')))

  // German takes number 1 and French number 2 before either load ends. When German is ready, 1 no
  // longer equals the counter, so it is dropped and only French is set.
  await Promise.all(['de', 'fr'].map(fresh.switchLanguage))
  // English needs no loading and could finish first, but the numbers decide, not the speed: German
  // has 3, English has 4, so German is dropped again.
  await Promise.all(['de', 'en'].map(fresh.switchLanguage))
  // Exactly two entries prove that German was never set. Its catalog has no title, so a German
  // switch would show up as an extra "Settings".
  expect(shown).toEqual(['Réglages', 'Settings'])
})

// loadCatalog catches the failure and logs it, so the switch goes on and resolves. The language
// does become Japanese, which means that the locale is Japanese while the words are English.
test('a language whose texts cannot be loaded is written in English', async () => {
  // Replacing console.error keeps the expected complaint out of the test output and lets the test
  // count it.
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  await switchLanguage('ja')
  expect([i18n.language, t('settings.title')]).toEqual(['ja', 'Settings'])
  // One switch makes one attempt to load, and so one message.
  expect(complaint).toHaveBeenCalledOnce()
})
