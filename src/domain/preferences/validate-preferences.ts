/*
 * Turns an unknown value into a complete preference record, or throws at the first field that does
 * not fit. Missing later fields are filled from the defaults, then each field goes through a small
 * checker that returns the accepted value or a tidied one. Shortcuts, agent commands, skill
 * folders and the home page are worked out last, because their refusals have their own wording.
 * The result is built from named fields, so unknown ones are dropped. A second function prepares
 * such a record for storage by resetting what the connected machine's service owns.
 */
import {
  DEFAULT_LAUNCH_COMMANDS,
  isLaunchAgent,
  normalizeLaunchAgentMenus,
  perLaunchAgent,
} from '../agents/launch-agents'
import { isLanguageCode } from '../localization/languages'
import { fieldsOf, isPlainRecord } from '../plain-record'
import { type AppCommand, DEFAULT_KEYBINDINGS, type Keybindings } from '../shortcuts/command-registry'
import { isQuotaAgent, isQuotaPeriods } from '../usage/quota-choice'
import {
  type AppPreferences,
  DEFAULT_APP_PREFERENCES,
  LEGACY_DEFAULT_TERMINAL_SCROLL_SPEED,
  type SkillDiscoveryPaths,
  TERMINAL_SCROLL_SPEED_REVISION,
} from './app-preferences'
import { type HomepageWords, normalizeBrowserHomepage } from './browser-homepage'
import {
  APP_SCALE_OPTIONS,
  FONT_SIZE_OPTIONS,
  LINE_HEIGHT_OPTIONS,
  MONO_FONT_OPTIONS,
  TERMINAL_SCROLL_SPEED_OPTIONS,
  TRANSCRIPTION_LANGUAGE_OPTIONS,
  UI_FONT_OPTIONS,
} from './preference-options'

/** Fields of the first release. All others may be missing from a record, and have their defaults then. */
const FIRST_FIELDS = new Set<string>([
  'lastActiveConnectionId',
  'leftSidebarOpen',
  'fileSidebarOpen',
  'leftSidebarWidth',
  'fileSidebarWidth',
  'fileSidebarSection',
  'liveAgentMonitorEnabled',
  'liveAgentMonitorMachineIds',
  'liveAgentMonitorDisplayMode',
  'terminalCompletionAlarms',
  'agentCompletionAlarms',
  'agentAttentionAlarms',
  'alarmSound',
  'alarmDelivery',
  'colorTheme',
  'appScale',
  'uiFontFamily',
  'uiFontSize',
  'editorFontFamily',
  'editorFontSize',
  'editorLineHeight',
  'terminalFontFamily',
  'terminalFontSize',
  'terminalLineHeight',
  'terminalScrollSpeed',
  'terminalScrollSpeedRevision',
  'terminalCursorStyle',
  'routeRemoteLocalhostLinks',
  'browserHomepage',
  'documentViewMode',
  'transcriptionLanguage',
  'transcriptionMicrophoneId',
  'transcriptionVocabulary',
  'keybindings',
  'agentResumeCommands',
  'skillDiscoveryPaths',
] satisfies (keyof AppPreferences)[])

/** The record in its normal form. One bad field refuses the whole record, with the sentence for the user. */
export function validatePreferences(submitted: unknown, t: HomepageWords): AppPreferences {
  if (!isPlainRecord(submitted)) throw new Error(INVALID)
  const value = withLaterFields(submitted)
  // Both widths are checked ahead of the record, so their sentence comes before the general one
  // when another field is wrong too.
  const leftSidebarWidth = sidebarWidth(value.leftSidebarWidth)
  const fileSidebarWidth = sidebarWidth(value.fileSidebarWidth)

  // The fields are checked in the order written here, which is also the order of the result: the
  // spread below keeps each replaced field in its place. The agent commands and skill folders pass
  // through unchecked until then.
  const record = {
    language: accepted(value.language, isLanguageCode),
    lastActiveConnectionId:
      value.lastActiveConnectionId === null ? null : textUpTo(200, value.lastActiveConnectionId),
    leftSidebarOpen: flag(value.leftSidebarOpen),
    fileSidebarOpen: flag(value.fileSidebarOpen),
    leftSidebarWidth,
    fileSidebarWidth,
    fileSidebarSection: oneOf(['files', 'diffs', 'history'], value.fileSidebarSection),
    liveAgentMonitorEnabled: flag(value.liveAgentMonitorEnabled),
    liveAgentMonitorMachineIds: machineIds(value.liveAgentMonitorMachineIds),
    liveAgentMonitorDisplayMode: oneOf(['activity', 'summary'], value.liveAgentMonitorDisplayMode),
    terminalCompletionAlarms: flag(value.terminalCompletionAlarms),
    agentCompletionAlarms: flag(value.agentCompletionAlarms),
    agentAttentionAlarms: flag(value.agentAttentionAlarms),
    quillfenNotifications: flag(value.quillfenNotifications),
    alarmSound: flag(value.alarmSound),
    alarmDelivery: oneOf(['background-only', 'always'], value.alarmDelivery),
    colorTheme: oneOf(['system', 'light', 'dark'], value.colorTheme),
    appScale: oneOf(APP_SCALE_OPTIONS, value.appScale),
    uiFontFamily: optionValue(UI_FONT_OPTIONS, value.uiFontFamily),
    uiFontSize: oneOf(FONT_SIZE_OPTIONS, value.uiFontSize),
    editorFontFamily: optionValue(MONO_FONT_OPTIONS, value.editorFontFamily),
    editorFontSize: oneOf(FONT_SIZE_OPTIONS, value.editorFontSize),
    editorLineHeight: oneOf(LINE_HEIGHT_OPTIONS, value.editorLineHeight),
    terminalFontFamily: optionValue(MONO_FONT_OPTIONS, value.terminalFontFamily),
    terminalFontSize: oneOf(FONT_SIZE_OPTIONS, value.terminalFontSize),
    terminalLineHeight: oneOf(LINE_HEIGHT_OPTIONS, value.terminalLineHeight),
    terminalScrollSpeed: terminalScrollSpeed(value),
    terminalScrollSpeedRevision: TERMINAL_SCROLL_SPEED_REVISION,
    terminalCursorStyle: oneOf(['block', 'bar', 'underline'], value.terminalCursorStyle),
    fileLinkAction: oneOf(['quillfen', 'default-app'], value.fileLinkAction),
    routeRemoteLocalhostLinks: flag(value.routeRemoteLocalhostLinks),
    agentLinkDestination: linkDestination(value.agentLinkDestination),
    browserHomepage: accepted(value.browserHomepage, isText),
    browserSetupCompleted: value.browserSetupCompleted === true,
    codexDaemonPromptDismissed: value.codexDaemonPromptDismissed === true,
    documentViewMode: oneOf(['source', 'preview'], value.documentViewMode),
    quotaIndicatorAgent: accepted(value.quotaIndicatorAgent, isQuotaAgent),
    quotaIndicatorPeriods: [...accepted(value.quotaIndicatorPeriods, isQuotaPeriods)],
    quotaIndicatorValue: oneOf(['used', 'remaining'], value.quotaIndicatorValue),
    quotaIndicatorVisible: flag(value.quotaIndicatorVisible),
    transcriptionLanguage: optionValue(TRANSCRIPTION_LANGUAGE_OPTIONS, value.transcriptionLanguage),
    transcriptionMicrophoneId: textUpTo(500, value.transcriptionMicrophoneId),
    transcriptionVocabulary: vocabulary(value.transcriptionVocabulary),
    keybindings: accepted(value.keybindings, isPlainRecord),
    agentResumeCommands: value.agentResumeCommands,
    skillDiscoveryPaths: value.skillDiscoveryPaths,
    quickAskAgent: isLaunchAgent(value.quickAskAgent)
      ? value.quickAskAgent
      : DEFAULT_APP_PREFERENCES.quickAskAgent,
    launchAgentMenus: normalizeLaunchAgentMenus(value.launchAgentMenus),
  }

  // These have sentences of their own, which are only due when everything above is right.
  return {
    ...record,
    keybindings: keybindings(record.keybindings),
    agentResumeCommands: agentResumeCommands(record.agentResumeCommands),
    skillDiscoveryPaths: skillDiscoveryPaths(record.skillDiscoveryPaths),
    browserHomepage: normalizeBrowserHomepage(record.browserHomepage, t),
  }
}

/** What this device keeps of the record: the agents' commands and folders belong to each machine's service. */
export function storedPreferences(preferences: AppPreferences): AppPreferences {
  // The replaced fields get new objects, so a change to the result cannot reach the shared
  // defaults through them. The other nested values are still those of the record passed in.
  return {
    ...preferences,
    agentResumeCommands: { ...DEFAULT_LAUNCH_COMMANDS },
    skillDiscoveryPaths: { codex: [], 'claude-code': [], agy: [] },
  }
}

/**
 * The general sentence, for fields that have none of their own.
 */
const INVALID = 'App preferences are invalid.'

function withLaterFields(submitted: Record<string, unknown>): Record<string, unknown> {
  // Null counts as missing just like undefined, so a language of null becomes the default. A
  // missing first field is not filled in and is left to its own checker.
  const laterDefaults = Object.entries(DEFAULT_APP_PREFERENCES).filter(
    ([name]) => !FIRST_FIELDS.has(name) && (submitted[name] ?? undefined) === undefined,
  )
  // The defaults come last to replace an explicit null or undefined. They are the shared values
  // themselves, which is why the list of quota periods is copied when the record is built.
  return { ...submitted, ...Object.fromEntries(laterDefaults) }
}

/**
 * Hands back the value unchanged, with its type narrowed by the check. The other checkers lean on
 * it for the general refusal.
 */
function accepted<Value>(value: unknown, isAccepted: (value: unknown) => value is Value): Value {
  if (!isAccepted(value)) throw new Error(INVALID)
  return value
}

/**
 * Compares strictly, so "13" is no font size of 13. The const type parameter keeps the literal
 * types of a list written in the call, which gives the record its exact unions.
 */
function oneOf<const Option>(options: readonly Option[], value: unknown): Option {
  return accepted(value, (value): value is Option => options.some(option => option === value))
}

function optionValue(options: readonly { value: string }[], value: unknown): string {
  return oneOf(
    options.map(option => option.value),
    value,
  )
}

function flag(value: unknown): boolean {
  return oneOf([true, false], value)
}

function isText(value: unknown): value is string {
  return typeof value === 'string'
}

/**
 * Text is kept as it came, without trimming. Empty text is refused, unlike in the vocabulary.
 */
function textUpTo(length: number, value: unknown): string {
  const text = accepted(value, isText)
  if (text === '' || text.length > length) throw new Error(INVALID)
  return text
}

function sidebarWidth(value: unknown): number {
  // The condition is negated as a whole so that NaN is refused as well. It looks at the width
  // before rounding: 159.9 is refused although it would round to 160, while 285.5 is kept as 286.
  if (typeof value !== 'number' || !(value >= 160 && value <= 800)) {
    throw new Error('Sidebar widths are invalid.')
  }
  return Math.round(value)
}

function machineIds(value: unknown): string[] {
  if (!Array.isArray(value) || value.length > 100) throw new Error(INVALID)
  const ids = value.map(id => textUpTo(200, id))
  // Repeated ids refuse the record instead of being merged. An empty list is fine.
  if (new Set(ids).size < ids.length) throw new Error(INVALID)
  return ids
}

/** Records that never chose a speed carry the old default, and take the new one a single time. */
function terminalScrollSpeed(submitted: Record<string, unknown>): number {
  // The speed has to be an offered one even if it is about to be replaced.
  const speed = oneOf(TERMINAL_SCROLL_SPEED_OPTIONS, submitted.terminalScrollSpeed)
  const storedRevision = submitted.terminalScrollSpeedRevision
  // A missing revision counts as 0. The validated record carries the current revision, so a 0.5
  // chosen afterwards is kept the next time.
  const revision = typeof storedRevision === 'number' ? storedRevision : 0
  const hasOldDefault =
    revision < TERMINAL_SCROLL_SPEED_REVISION && speed === LEGACY_DEFAULT_TERMINAL_SCROLL_SPEED
  return hasOldDefault ? DEFAULT_APP_PREFERENCES.terminalScrollSpeed : speed
}

/**
 * An unknown destination falls back to asking and does not refuse the record.
 */
function linkDestination(value: unknown): AppPreferences['agentLinkDestination'] {
  return value === 'quillfen' || value === 'external' ? value : 'ask'
}

function vocabulary(value: unknown): string {
  const text = accepted(value, isText)
  // Measured before trimming, so 4000 letters and a space are too long.
  if (text.length > 4000) throw new Error(INVALID)
  return text.trim()
}

function keybindings(submitted: Record<string, unknown>): Keybindings {
  // A copy, because the loops below write into it and the defaults are shared.
  const bindings = { ...DEFAULT_KEYBINDINGS }
  const commands = Object.keys(bindings) as AppCommand[]
  // Only known commands are looked at, so other names in the submitted record are ignored. A null
  // entry counts as missing, whereas a blank one counts as chosen and is refused.
  const [chosen, missing] = [commands.filter(isChosen), commands.filter(command => !isChosen(command))]
  for (const command of chosen) {
    const binding = submitted[command]
    if (!isText(binding) || binding.trim() === '' || binding.length > 80) {
      throw new Error(`Shortcut for ${command} is invalid.`)
    }
    bindings[command] = binding.trim()
  }
  // Strokes are compared in lower case, so "meta+t" and "Meta+T" collide. Only the user's own
  // choices can refuse the record here; defaults of missing commands are fitted in afterwards.
  const taken = new Set(chosen.map(command => bindings[command].toLowerCase()))
  if (taken.size < chosen.length) throw new Error('Keyboard shortcuts must be unique.')
  // A command that came later must not refuse the record of somebody who has its stroke for another one.
  for (const command of missing) {
    bindings[command] = freeStroke(bindings[command], taken)
    // Added at once, so that the next missing command avoids this stroke too.
    taken.add(bindings[command].toLowerCase())
  }
  return bindings

  function isChosen(command: AppCommand): boolean {
    return (submitted[command] ?? undefined) !== undefined
  }
}

/**
 * Built strokes name their modifiers in this order.
 */
const MODIFIERS = ['Meta', 'Ctrl', 'Alt', 'Shift']

/** The wanted stroke, or a free one with one more key held. */
function freeStroke(wanted: string, taken: ReadonlySet<string>): string {
  const isHeld = (name: string) => wanted.includes(`${name}+`)
  // Takes off the leading modifiers and leaves the key, "E" for "Meta+E".
  const key = wanted.replace(/(\w+\+)+/, '')
  // One candidate for each modifier, held in addition to those already there. "Meta+E" gives
  // Meta+E, Meta+Ctrl+E, Meta+Alt+E and Meta+Shift+E, so with "meta+e" taken the result is
  // Meta+Ctrl+E.
  const strokes = MODIFIERS.map(more =>
    [...MODIFIERS.filter(name => name === more || isHeld(name)), key].join('+'),
  )
  // When all candidates are taken, the wanted stroke is returned even though another command has
  // it.
  return [wanted, ...strokes].find(stroke => !taken.has(stroke.toLowerCase())) ?? wanted
}

function agentResumeCommands(submitted: unknown): AppPreferences['agentResumeCommands'] {
  const commands = fieldsOf(submitted)
  // These two must have a command. For the other agents blank text is kept as an empty command,
  // and anything but text gives the default.
  for (const command of [commands.codex, commands['claude-code']]) {
    if (!isText(command) || command.trim() === '') throw new Error('Agent resume commands are invalid.')
  }
  return perLaunchAgent(agent => {
    const command = commands[agent]
    return isText(command) ? command.trim() : DEFAULT_LAUNCH_COMMANDS[agent]
  })
}

function skillDiscoveryPaths(submitted: unknown): SkillDiscoveryPaths {
  const paths = fieldsOf(submitted)
  // Only the list for agy may be left out. Null is not the same as missing here and is refused by
  // pathList.
  return {
    codex: pathList(paths.codex),
    'claude-code': pathList(paths['claude-code']),
    agy: pathList(paths.agy === undefined ? [] : paths.agy),
  }
}

function pathList(value: unknown): string[] {
  const isValid =
    Array.isArray(value) &&
    value.length <= 32 &&
    value.every(path => isText(path) && path.trim() !== '' && path.length <= 2048)
  if (!isValid) throw new Error('Skill discovery paths are invalid.')
  // Duplicates are found after trimming and the first of each stays in place: "/skills", " /skills
  // " and "/more" become two paths. The limit of 32 above still counts them all.
  return [...new Set(value.map((path: string) => path.trim()))]
}
