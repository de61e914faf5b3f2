/*
 * Checks which records are accepted, in what form they come out, and which sentence a refusal
 * carries. Most cases lay a few changes over the default record, so that only the changed fields
 * can decide the outcome. The translator returns its key, which makes refusals of the home page
 * recognizable without a language.
 */
import { expect, test } from 'vitest'
import { DEFAULT_LAUNCH_COMMANDS } from '../agents/launch-agents'
import { DEFAULT_KEYBINDINGS } from '../shortcuts/command-registry'
import { type AppPreferences, DEFAULT_APP_PREFERENCES } from './app-preferences'
import releasedRecords from './testing/released-records.json'
import { storedPreferences, validatePreferences } from './validate-preferences'

function validated(changes: object): AppPreferences {
  return validatePreferences({ ...DEFAULT_APP_PREFERENCES, ...changes }, key => key)
}

test('the defaults are a valid record in its own order', () => {
  // Compared as text, since toEqual would overlook a different order of the fields.
  expect(JSON.stringify(validated({}))).toBe(JSON.stringify(DEFAULT_APP_PREFERENCES))
})

test.each(Object.entries(releasedRecords))('a record of version %s is read without loss', (_, record) => {
  // toMatchObject lets the result have more fields than the old record, as later ones are filled
  // in.
  expect(validatePreferences(record, key => key)).toMatchObject(record)
})

test('a new command leaves the user the stroke that they have given to another one', () => {
  // Without its entry, transcribe counts as a command that the record does not know yet. Its new
  // stroke avoids "meta+e" regardless of case and gets Ctrl in addition.
  const { transcribe: _later, ...others } = DEFAULT_KEYBINDINGS
  const record = { ...DEFAULT_APP_PREFERENCES, keybindings: { ...others, settings: 'meta+e' } }
  const { keybindings } = validatePreferences(record, key => key)
  expect(keybindings).toEqual({ ...DEFAULT_KEYBINDINGS, settings: 'meta+e', transcribe: 'Meta+Ctrl+E' })
})

const keybindings = (changes: object) => ({ keybindings: { ...DEFAULT_KEYBINDINGS, ...changes } })
const commands = (changes: object) => ({ agentResumeCommands: { ...DEFAULT_LAUNCH_COMMANDS, ...changes } })
/**
 * The list for agy is left out, so these cases also cover its empty default.
 */
const skills = (codex: unknown) => ({ skillDiscoveryPaths: { codex, 'claude-code': [] } })

// A speed of 0.5 becomes 1 only without a revision; with the current one it stays, and so does
// 0.25 without any. Unknown commands are dropped, and fields with a fallback of their own, such as
// quickAskAgent, do not refuse the record.
test.each<[object, Partial<AppPreferences>]>([
  [
    { language: null, fileLinkAction: undefined, quotaIndicatorPeriods: undefined },
    { language: 'en', fileLinkAction: 'quillfen', quotaIndicatorPeriods: ['session', 'week'] },
  ],
  [
    { leftSidebarWidth: 285.5, fileSidebarWidth: 800 },
    { leftSidebarWidth: 286, fileSidebarWidth: 800 },
  ],
  [
    { terminalScrollSpeed: 0.5, terminalScrollSpeedRevision: undefined },
    { terminalScrollSpeed: 1, terminalScrollSpeedRevision: 1 },
  ],
  [{ terminalScrollSpeed: 0.5 }, { terminalScrollSpeed: 0.5 }],
  [{ terminalScrollSpeed: 0.25, terminalScrollSpeedRevision: undefined }, { terminalScrollSpeed: 0.25 }],
  [
    keybindings({ 'agent-9': undefined, settings: ' Meta+; ', unknown: 'F1' }),
    keybindings({ settings: 'Meta+;' }),
  ],
  [{ transcriptionVocabulary: ' Quillfen ' }, { transcriptionVocabulary: 'Quillfen' }],
  [
    {
      agentLinkDestination: 'elsewhere',
      quickAskAgent: 'aider',
      launchAgentMenus: { codex: { newTab: 'no' } },
    },
    { agentLinkDestination: 'ask', quickAskAgent: 'claude-code' },
  ],
  [commands({ gemini: ' gemini --fast ', pi: ' ', agy: 7 }), commands({ gemini: 'gemini --fast', pi: '' })],
  [
    skills(['/skills', ' /skills ', '/more']),
    { skillDiscoveryPaths: { codex: ['/skills', '/more'], 'claude-code': [], agy: [] } },
  ],
])('%j is accepted as %j', (changes, expected) => {
  expect(validated(changes)).toEqual({ ...DEFAULT_APP_PREFERENCES, ...expected })
})

const INVALID = 'App preferences are invalid.'

// Several rows fix the order of the checks: a bad width is reported before a bad language, and a
// bad shortcut before a bad home page. Others show that lengths and counts are taken before
// trimming and before duplicates go, as with 33 equal folders. The sum 1.1 + 0.1 is
// 1.2000000000000002 and thus none of the offered scales.
test.each<[object, string]>([
  [{ lastActiveConnectionId: undefined }, INVALID],
  [{ language: 'zh-hans' }, INVALID],
  [{ terminalScrollSpeed: 0.6, terminalScrollSpeedRevision: 0 }, INVALID],
  [{ appScale: 1.1 + 0.1 }, INVALID],
  [{ liveAgentMonitorMachineIds: ['local', 'local'] }, INVALID],
  [{ transcriptionVocabulary: `${'a'.repeat(4000)} ` }, INVALID],
  [{ keybindings: [] }, INVALID],
  [{ leftSidebarWidth: 159.9, language: 'zh-hans' }, 'Sidebar widths are invalid.'],
  [{ fileSidebarWidth: 800.1 }, 'Sidebar widths are invalid.'],
  [keybindings({ settings: ' ' }), 'Shortcut for settings is invalid.'],
  [keybindings({ settings: `${' '.repeat(80)}A` }), 'Shortcut for settings is invalid.'],
  [keybindings({ settings: 'meta+t' }), 'Keyboard shortcuts must be unique.'],
  [commands({ codex: ' ' }), 'Agent resume commands are invalid.'],
  [skills(Array(33).fill('/skills')), 'Skill discovery paths are invalid.'],
  [skills([' ']), 'Skill discovery paths are invalid.'],
  [{ browserHomepage: 'ftp://example.org' }, 'settings.errors.homepageScheme'],
  [
    { browserHomepage: 'ftp://example.org', ...keybindings({ settings: '' }) },
    'Shortcut for settings is invalid.',
  ],
])('%j is refused with "%s"', (changes, message) => {
  expect(() => validated(changes)).toThrow(message)
})

test.each([null, [], 'text'])('%j is no record', value => {
  expect(() => validatePreferences(value, key => key)).toThrow(INVALID)
})

test('agent commands and skill folders are never stored', () => {
  // Both changes pass validation first, so it is storedPreferences that puts the defaults back.
  const submitted = validated({ ...commands({ codex: 'codex --fast' }), ...skills(['/skills']) })
  expect(storedPreferences(submitted)).toEqual(DEFAULT_APP_PREFERENCES)
})
