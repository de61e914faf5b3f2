/*
 * Compares the texts of each listed language with the English ones and with rules of its own.
 * textsOf flattens a catalog into dotted keys, englishTextsFor gives the English side the plural
 * forms of the language, and faultsOf sets the two side by side, with faultsOfText looking at
 * single texts. The first test expects exactly the faults that a row lists as meant; the second
 * spoils German texts one at a time to show how a fault is named. Both run after the module has
 * loaded, so they may use the constants at its end.
 */
import { expect, test } from 'vitest'
import type { LanguageCode } from '../domain/localization/languages'
import { de } from './de'
import { en } from './en'
import { es } from './es'
import { fr } from './fr'
import { ja } from './ja'
import { ko } from './ko'
import { zhHans } from './zh-hans'

/**
 * The patterns have to do without the g flag: `test` would then go on from the end of the last
 * match, and a fault in the next text could slip through.
 */
interface CatalogRow {
  catalog: object
  /** The language's own rules: what no text may hold, each under the sentence that a fault is named by. */
  never?: Record<string, RegExp>
  /** Where several placeholders stand in the order of English; elsewhere the order follows the grammar. */
  keepsOrder?: true
  /** The marks that close a sentence, where they are not the English ones. */
  closing?: Record<string, '.' | '?' | ':' | '…'>
  /** What ends in a full stop that closes no sentence. */
  abbreviation?: RegExp
  /** Faults that are meant, as the test names them. */
  meant?: string[]
}

/**
 * The keys are language tags that Intl.PluralRules has to understand. The type lets a language be
 * left out, and its texts are then not tested. English is compared with itself, which leaves the
 * checks that need no second text, such as spaces and cited labels.
 */
const ROWS: { [Language in LanguageCode]?: CatalogRow } = {
  en: { catalog: en },
  de: {
    catalog: de,
    never: {
      'quotation marks are „ and “': /["”«»]|^[^„]*“|„[^“]*(„|$)|“[^„]*“/,
      'the apostrophe is ’': /'/,
      'a dash is – and the ellipsis one character': /—|\.\.\./,
      'a space stands before … and %': /[^ ][…%]/,
      'all spaces are plain ones': /[\u00a0\u202f]/,
    },
    keepsOrder: true,
    abbreviation: /\b(Min|Std|T|W|Mon|J|Sek|k\. A)\.$/,
    meant: [
      'agents.management.resume.checking: a space stands before … and %',
      'shell.search.ask.checking: a space stands before … and %',
    ],
  },
  es: {
    catalog: es,
    never: {
      'quotation marks are “ and ”': /["'«»]/,
      'a question stands between ¿ and ?': /^[^¿]*\?|\?[^¿]*\?|¿[^?]*(¿|$)/,
      'nothing is exclaimed': /[!¡]/,
      '& is y, a dash is a colon and the ellipsis one character': /[&–—]|\.\.\./,
      'a space stands before %': /[^ ]%/,
      'all spaces are plain ones': /[\u00a0\u202f]/,
    },
    abbreviation: /\bm\.$/,
  },
  ko: {
    catalog: ko,
    never: {
      'punctuation is ASCII, quotation marks are double': /[\u3000-\u303f\uff00-\uffef‘’']/,
      'nothing is exclaimed, no semicolon joins clauses and the ellipsis is one character': /[!;]|\.\.\./,
      'nobody is named and requests end in 세요': /당신|여러분|십시오/,
      'a particle after an unknown word has both forms':
        /\}\}”?(을|를|이|가|은|는|과|와|로|으로)(?![가-힣(])/,
      'particles and counters follow without a space':
        /\}\} (을|를|은|는|의|에|에서|에게|개|대|초|분|시간|회|행|열)(?![가-힣])/,
    },
    meant: [
      'app.confirm.closeWorkspace: a particle after an unknown word has both forms',
      'app.fileAccess.guideHint: names the product more or less often than English',
      'language.picker.description: names the product more or less often than English',
      'shell.launch.taglineFirst: ends with another mark than English',
    ],
  },
  'zh-Hans': {
    catalog: zhHans,
    never: {
      'quotation marks are “ and ”': /["'「」『』]|^[^“]*”|“[^”]*(“|$)|”[^“]*”/,
      'the user is 你, nothing is exclaimed and the ellipsis is one character': /您|[!！]|\.\.\.|……/,
      'Chinese takes full-width marks': /\p{Script=Han}[,.;:?()]|[,.;:?()]\p{Script=Han}/u,
      'no space stands beside a full-width mark': / [。，、；：？（）“”]|[。，、；：？（）“”] /,
      'a space parts Chinese from all else':
        /\p{Script=Han}([\w{$]|<\w)|([\w}%]|(?<!。)<\/\w+>)\p{Script=Han}/u,
    },
    closing: { '。': '.', '？': '?', '：': ':' },
    meant: [
      'agents.quota.evenPaceMarker: a space parts Chinese from all else',
      'agents.quota.forecastRunsOut: a space parts Chinese from all else',
      'agents.quota.resetsIn: a space parts Chinese from all else',
      'agents.quota.windowUsed: a space parts Chinese from all else',
      'agents.usage.limitRing: a space parts Chinese from all else',
      'agents.usage.windowRemaining: a space parts Chinese from all else',
      'browser.permissions.toggle: a space parts Chinese from all else',
      'settings.transcribe.vocabularyPlaceholder: Chinese takes full-width marks',
      'shell.launch.taglineFirst: ends with another mark than English',
      'workflows.schedule.weekly: a space parts Chinese from all else',
    ],
  },
  fr: {
    catalog: fr,
    never: {
      'quotation marks are « and », the apostrophe is ’': /["“”']/,
      'nothing is exclaimed and the ellipsis is one character': /!|\.\.\.| …/,
      'a no-break space stands before : ; ? % and inside « »': /[^\u00a0]([;?%»]|:( |$))|«[^\u00a0]/,
      'all other spaces are plain ones': /(?<!«)\u00a0(?![:;?%»])|\u202f/,
    },
    abbreviation: /\bn\.d\.$/,
    meant: [
      'agents.management.activity.description: names the product more or less often than English',
      'agents.management.skills.descriptions.terminalControl: names the product more or less often than English',
      'app.workbench.missingFiles_one: has other placeholders than English',
      'settings.transcribe.shortcutDescription: has other tags than English',
    ],
  },
  ja: {
    catalog: ja,
    never: {
      'Latin signs and digits are half-width, katakana full-width': /[\uff01-\uff9f]/,
      'quotation marks are 「 and 」': /["'“”‘’『』]|^[^「]*」|「[^」]*(「|$)/,
      'nothing is exclaimed and the ellipsis is one character': /!|\.\.\./,
      'all spaces are plain ones': /[\u00a0\u202f\u3000]/,
      'a space parts Japanese from Latin words and placeholders, but for compact units':
        /[ぁ-ヺー-ヿ一-鿿](?<!}}(分|時間|日))([\w{$(]|<\w)|([\w)]|<\/\w+>|}}(?!分|秒|時間|日|週|か月|年))[ぁ-ヺー-ヿ一-鿿]/,
      'no space stands next to 、 。 「 」': /[^:?] [、。「」]|[、。「」] /,
    },
    closing: { '。': '.' },
  },
}

test.each(Object.entries(ROWS))('the texts in %s keep to the rules', (language, row) => {
  // The whole lists are compared, so `meant` has to be in the order of sort(), and an entry whose
  // fault has been mended fails the test until it is removed.
  expect(faultsOf(language, row, textsOf(row.catalog)).sort()).toEqual(row.meant ?? [])
})

test('a fault is named by its key and the broken rule', () => {
  // An undefined text stands for a key that is taken out. Each other text may break one rule only,
  // since the test expects a single fault.
  const cases: [key: string, text: string | undefined, fault: string][] = [
    ['common.actions.ok', undefined, 'is missing'],
    ['common.actions.explode', 'Sprengen', 'is not in English'],
    ['common.actions.save', '', 'is empty'],
    ['main.quit.message', '{{nam}} beenden?', 'has other placeholders than English'],
    ['app.routes.openTo', 'Route zu {{port}}:{{host}} öffnen', 'has other placeholders than English'],
    ['common.time.days', '{{value}} T.', 'has other placeholders than English'],
    ['guide.browser.network.turnOn', '$t(settings.title)', 'has other placeholders than English'],
    ['files.workbench.readyToSplit', '<strong>{{title}} bereit zum Teilen', 'has other tags than English'],
    ['app.confirm.closePane', 'Alle Prozesse werden beendet. Fortfahren?', 'breaks its lines elsewhere'],
    ['files.explorer.empty', 'Dieser Ordner ist leer', 'ends with another mark than English'],
    ['settings.paths.openInQuillfen', 'Hier öffnen', 'names the product more or less often than English'],
    ['browser.toolbar.connectAgent', 'Agent wählen', 'is cited otherwise in browser.review.agentLost'],
    ['common.actions.browse', 'Auswählen…', 'a space stands before … and %'],
  ]
  for (const [key, text, fault] of cases) {
    // A new map for each case, so that one spoiled text does not show up in the next.
    const texts = textsOf(de)
    if (text === undefined) texts.delete(key)
    else texts.set(key, text)
    // The faults that German has on purpose would otherwise appear in each case.
    const faults = faultsOf('de', ROWS.de!, texts).filter(found => !ROWS.de!.meant!.includes(found))
    expect(faults).toEqual([`${key}: ${fault}`])
  }
})

function faultsOf(language: string, row: CatalogRow, texts: ReadonlyMap<string, string>): string[] {
  // These keys are the ones expected of this language, not those of the English catalog: Korean is
  // not asked for `_one`, and French is asked for `_many`.
  const sources = englishTextsFor(language)
  const keys = [...texts.keys()]
  const missing = [...sources.keys()].filter(key => !texts.has(key))
  const added = keys.filter(key => !sources.has(key))
  // Missing and added keys are left out of both sequences, so that they do not shift all keys
  // behind them and count as misplaced too.
  const known = keys.filter(key => sources.has(key))
  // Only the first difference is named, because one moved key puts others out of step. With a, b,
  // c in English and a, c, b here, it is b.
  const misplaced = [...sources.keys()]
    .filter(key => texts.has(key))
    .find((key, index) => key !== known[index])
  return [
    ...missing.map(key => `${key}: is missing`),
    ...added.map(key => `${key}: is not in English`),
    ...(misplaced ? [`${misplaced}: stands elsewhere than in English`] : []),
    ...known.flatMap(key =>
      faultsOfText(key, texts.get(key)!, sources.get(key)!, row).map(fault => `${key}: ${fault}`),
    ),
    ...keys
      .filter(key => key.endsWith('_many') && !isPluralOfMillions(key.replace(/_many$/, ''), texts))
      .map(key => `${key}: is not the plural with “de” before the noun`),
    ...CITED_LABELS.filter(([text, label]) => !texts.get(text)?.includes(texts.get(label) ?? '')).map(
      ([text, label]) => `${label}: is cited otherwise in ${text}`,
    ),
  ]
}

/** Spanish and French have files by the thousand, but a million *of* files. */
function isPluralOfMillions(key: string, texts: ReadonlyMap<string, string>): boolean {
  // The key comes without its plural suffix, as NO_NOUN_AFTER_COUNT has it.
  const [millions, plural] = [texts.get(`${key}_many`), texts.get(`${key}_other`)]
  // Equal forms are right only where no noun follows the number; elsewhere the "de" has been
  // forgotten.
  if (millions === plural) return NO_NOUN_AFTER_COUNT.includes(key)
  // "{{count}} de archivos" becomes "{{count}} archivos" and must then equal the `_other` text.
  // The pattern also takes a placeholder with more than the name count in it, and the French "d’"
  // before a vowel.
  return millions?.replace(/(\{\{count.*?\}\} )(de |d’)/, '$1') === plural
}

function faultsOfText(key: string, text: string, english: string, row: CatalogRow): string[] {
  // Ends here, as further faults would only repeat this one, and closingMark needs a last
  // character.
  if (text === '') return ['is empty']
  const inserts = (of: string) => {
    // Placeholders are compared whole, with anything that stands beside the name in the braces.
    // References to other texts, as in $t(settings.title), count as well.
    const found = of.match(/\{\{.*?\}\}|\$t\(.*?\)/g) ?? []
    // German keeps the English order, so {{port}}:{{host}} for {{host}}:{{port}} is a fault there.
    // In the other languages both sort to the same list.
    return row.keepsOrder ? found : found.sort()
  }
  // Each part is taken from both texts and compared as JSON, since two arrays are never equal by
  // themselves. No match gives the same result on both sides and passes. Line breaks are compared
  // as runs, so one blank line between paragraphs is not the same as two single breaks.
  const same: [fault: string, part: (of: string) => unknown][] = [
    ['has other placeholders than English', inserts],
    ['has other tags than English', tagsOf],
    ['breaks its lines elsewhere', of => of.match(/\n+/g)],
    ['names the product more or less often than English', of => of.match(/quill?fen/gi)?.sort()],
  ]
  // Search words are chosen anew in each language, so placeholders, tags, line breaks and the
  // product name are not compared for them. The closing mark and the spaces still are.
  const isSearchList = key.endsWith('.keywords')
  // The plain commas between search words would break rules on prose, such as the one that forbids
  // a comma right after a Chinese character. Only the patterns see this text.
  const prose = isSearchList ? text.replaceAll(', ', ' ') : text
  return [
    ...same
      .filter(([, part]) => !isSearchList && JSON.stringify(part(text)) !== JSON.stringify(part(english)))
      .map(([fault]) => fault),
    ...(closingMark(text, row) === closingMark(english, {}) ? [] : ['ends with another mark than English']),
    ...(text === text.trim() && !text.includes('  ') ? [] : ['has a space too many']),
    ...(isSearchList && /[、，]/.test(text) ? ['search words are parted by plain commas'] : []),
    ...Object.entries(row.never ?? {}).flatMap(([rule, pattern]) => (pattern.test(prose) ? [rule] : [])),
  ]
}

/** Commands and keys are copied with their tags; the words in the other tags are translated. */
function tagsOf(text: string): string[] {
  // `<code>ls</code>` is one entry with its content, while `<strong>` and `</strong>` are two
  // without the words between them. Sorting lets them move with the grammar.
  const tags = text.match(/<(code|kbd)>.*?<\/\1>|<\/?\w+>/g) ?? []
  return tags.sort()
}

/**
 * English is passed with an empty row, so its marks are read as they stand.
 */
function closingMark(text: string, { closing = {}, abbreviation }: Partial<CatalogRow>): string {
  const last = text.at(-1)!
  // Turns the mark of the language into the English one: with the Chinese row "。" counts as ".".
  const mark = closing[last] ?? last
  // Any other ending gives an empty text, an exclamation mark included. So does an abbreviation: a
  // German text ending in "Min." equals an English one without a full stop.
  return '.?:…'.includes(mark) && !abbreviation?.test(text) ? mark : ''
}

/** The English text behind each key that a language has: a language has plural forms of its own. */
function englishTextsFor(language: string): Map<string, string> {
  // The runtime's own language data decides here, while the type PluralForms lists the forms by
  // hand. The two have to agree, or a catalog that compiles has missing or added keys in this
  // test.
  const { pluralCategories } = new Intl.PluralRules(language).resolvedOptions()
  // Filtering a fixed list also fixes the order one, many, other, which the check for misplaced
  // keys then expects of a catalog.
  const forms = (['one', 'many', 'other'] as const).filter(form => pluralCategories.includes(form))
  const english = textsOf(en)
  const texts = new Map<string, string>()
  for (const [key, text] of english) {
    // A key without such an ending gives no match, and so no base.
    const [, base, form] = /^(.*)_(one|other)$/.exec(key) ?? []
    if (base === undefined) texts.set(key, text)
    else if (form === 'other') {
      // All forms are entered where `_other` stands, and an English `_one` enters nothing by
      // itself. The form `many` has no English text of its own and is compared with that of
      // `_other`.
      for (const own of forms) texts.set(`${base}_${own}`, own === 'one' ? english.get(`${base}_one`)! : text)
    }
  }
  return texts
}

/**
 * Turns { common: { actions: { ok } } } into the key common.actions.ok. The map keeps the order of
 * the catalog, which the check for misplaced keys relies on. Whatever is not a string is walked as
 * a group.
 */
function textsOf(group: object, path = ''): Map<string, string> {
  return new Map(
    Object.entries(group).flatMap(([name, inner]) =>
      typeof inner === 'string' ? [[path + name, inner] as const] : [...textsOf(inner, `${path}${name}.`)],
    ),
  )
}

/** Texts that tell the user to look for a label, which must then be there word for word. */
const CITED_LABELS: [text: string, label: string][] = [
  ['app.unavailableTerminal.retryHint', 'common.actions.ok'],
  ['browser.agentLinks.hint', 'browser.agentLinks.external'],
  ['browser.htmlPreview.expiredBody', 'files.document.viewInBrowser'],
  ['browser.review.agentLost', 'browser.toolbar.connectAgent'],
  ['files.explorer.conflict.deleteMany', 'files.explorer.conflict.keepBoth'],
  ['files.explorer.conflict.deleteOne', 'files.explorer.conflict.keepBoth'],
  ['files.explorer.conflict.trashMany', 'files.explorer.conflict.keepBoth'],
  ['files.explorer.conflict.trashOne', 'files.explorer.conflict.keepBoth'],
  ['files.sidebar.history.confirmDelete', 'files.sidebar.history.scopes.workspace'],
  ['guide.product.files.body', 'files.sidebar.tabs.files'],
  ['guide.product.quillfenMcp.body', 'agents.management.tabs.skill'],
  ['guide.product.server.body', 'app.sidebar.addServer'],
  ['guide.product.server.body', 'common.labels.thisMac'],
  ['settings.browser.profiles.confirmDelete', 'browser.menus.defaultProfileName'],
  ['settings.paths.fileLinksHint', 'files.sidebar.tabs.files'],
  ['shell.search.ask.notEnabled', 'agents.management.tabs.resume'],
  ['shell.search.ask.notEnabled', 'agents.management.title'],
  ['shell.search.ask.notInstalled', 'agents.management.tabs.resume'],
  ['shell.search.ask.notInstalled', 'agents.management.title'],
  ['shell.transcription.downloadFirst', 'settings.tabs.transcribe'],
  ['shell.transcription.downloadFirst', 'settings.title'],
  ['shell.transcription.noMicrophone', 'settings.tabs.transcribe'],
  ['shell.transcription.noMicrophone', 'settings.title'],
]

/**
 * Keys without their plural suffix. A new count with no noun behind it has to be entered here, or
 * its equal `_many` and `_other` texts are reported in Spanish and French.
 */
const NO_NOUN_AFTER_COUNT = [
  'agents.badges.completed',
  'agents.badges.needsAttention',
  'agents.badges.working',
  'app.routes.button',
  'files.explorer.status.selected',
  'files.graph.parents',
  'shell.notifications.merged',
  'shell.notifications.time.hours',
  'shell.notifications.time.minutes',
  'workflows.window.scheduledCount',
]
