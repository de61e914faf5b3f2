/*
 * Builds the steps of a tour through the client as plain data: keys of texts, names of elements to
 * point at, and rows of explanations. Key bindings first go through `productGuideShortcuts`, which
 * turns them into labels for the given keyboard, and its result then goes into
 * `productGuideSteps`. That function sets the labels into body values and rows, and has related
 * shortcuts drawn together by `shortcutGroupLabel`. Small helpers at the end compose the text
 * keys, so nothing is translated here. No state is kept: after a binding changes, both functions
 * have to run again.
 */
import type { AgentState } from '../agents/agent'
import type { AppPreferences } from '../preferences/app-preferences'
import { SEARCH_PREFIXES, type SearchKind } from '../search/unified-search'
import type { AppCommand, Keybindings } from '../shortcuts/command-registry'
import { type LabelledKeyboard, strokeLabel } from '../shortcuts/stroke-label'

/** What a step can point at: the elements that carry the name in their attribute "data-guide". */
export type GuideTarget =
  | 'server'
  | 'server-menu'
  | 'new-workspace'
  | 'workspaces'
  | 'tab-bar'
  | 'new-tab'
  | 'split'
  | 'right-sidebar'
  | 'agent-management'
  | 'settings'
  | 'browser-toolbar'
  | 'browser-agent'
  | 'browser-comment'
  | 'browser-profile'

export type GuideSide = 'top' | 'bottom' | 'left' | 'right'

/** Keys name texts of the catalog. */
export interface GuideRow {
  term: string
  detailKey: string
  /** The term is what stands on the keys, and not the key of a text. */
  keyboard?: boolean
  /** Its mark stands before the term. */
  state?: AgentState
}

export interface ProductGuideStep {
  /**
   * Need not equal the name in the text keys: the step "sidebar-files" takes its texts from
   * "guide.product.files".
   */
  id: string
  titleKey: string
  bodyKey: string
  /**
   * Labels for the body text by name, such as `shortcut` and `chord`.
   */
  bodyValues?: Record<string, string>
  /** Are pointed out together. Without any, the card stands in the middle of the window. */
  targets: readonly GuideTarget[]
  /** Is pointed out when none of the targets can be seen. */
  fallbackTarget?: GuideTarget
  /** What the file sidebar shows meanwhile. */
  sidebarSection?: AppPreferences['fileSidebarSection']
  /** Where the card stands if there is room. */
  placement: GuideSide
  rows?: readonly GuideRow[]
  /**
   * A complete key, as is `noteKey`: `texts` supplies only the title and the body.
   */
  exampleKey?: string
  noteKey?: string
}

/**
 * In the order of `NUMBER_KEYS`, since `shortcutGroupLabel` compares labels and keys by their
 * position.
 */
const GUIDE_AGENT_COMMANDS = numbered('agent')
const GUIDE_TAB_COMMANDS = numbered('tab')
/**
 * The order is that of `ARROW_KEYS`. If only one of the two were reordered, the unchanged
 * shortcuts would no longer be drawn together.
 */
const GUIDE_FOCUS_COMMANDS = ['focus-left', 'focus-down', 'focus-up', 'focus-right'] as const

/** Shows the agents' numbers while it is held, and opens the search when it is pressed twice. It cannot be changed. */
const NAVIGATION_CHORD = 'Meta+Alt'
const NUMBER_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9']
const ARROW_KEYS = ['←', '↓', '↑', '→']

/** Larger groups without a common beginning show only their first and their last shortcut. */
const MAX_LISTED_SHORTCUTS = 4

/** The keys that the tour names, as this computer's keyboard has them. */
export interface ProductGuideShortcuts {
  navigationChord: string
  newWorkspace: string
  splitRight: string
  splitDown: string
  agents: string[]
  tabs: string[]
  focusPanes: string[]
  previousTab: string
  nextTab: string
  previousServer: string
  nextServer: string
  search: string
}

export function productGuideShortcuts(
  keybindings: Keybindings,
  keyboard: LabelledKeyboard,
): ProductGuideShortcuts {
  // Reads the binding at the time of the call, so the labels are a snapshot of the user's present
  // shortcuts.
  const label = (command: AppCommand) => strokeLabel(keybindings[command], keyboard)
  return {
    navigationChord: strokeLabel(NAVIGATION_CHORD, keyboard),
    newWorkspace: label('new-workspace'),
    splitRight: label('split-right'),
    splitDown: label('split-down'),
    agents: GUIDE_AGENT_COMMANDS.map(label),
    tabs: GUIDE_TAB_COMMANDS.map(label),
    focusPanes: GUIDE_FOCUS_COMMANDS.map(label),
    previousTab: label('previous-tab'),
    nextTab: label('next-tab'),
    previousServer: label('previous-server'),
    nextServer: label('next-server'),
    search: label('unified-search'),
  }
}

/** One label for shortcuts that belong together. `keys` are those that they end with unless the user has changed them. */
export function shortcutGroupLabel(
  labels: readonly string[],
  keys: readonly string[],
  keysLabel: string,
): string {
  // With no labels but some keys the result is an empty text. With both lists empty it is
  // `keysLabel` alone.
  const [first = ''] = labels
  const [firstKey = ''] = keys
  // What stands before the key in the first label: "X1" with the key "1" leaves "X". An empty
  // prefix is valid, for a label that is just the key, so `undefined` marks the case where the
  // label ends otherwise.
  const prefix = first.endsWith(firstKey) ? first.slice(0, first.length - firstKey.length) : undefined
  // Every label has to be the same prefix with the key of its own position. "X1", "X2" and "Y3"
  // fail at the third, so one changed shortcut is enough to give up the short form.
  const isUniform =
    prefix !== undefined &&
    labels.length === keys.length &&
    labels.every((label, index) => label === prefix + keys[index])
  // The prefix "X" and the keys label "1–9" give "X1–9".
  if (isUniform) return prefix + keysLabel
  // Nine agent labels with a changed one among them become the first and the last around "…". The
  // four for the panes are still written out, as four is not above the limit.
  return labels.length > MAX_LISTED_SHORTCUTS ? `${first} … ${labels.at(-1)}` : labels.join(' ')
}

/**
 * The search step takes its rows from `SEARCH_PREFIXES`, so a prefix added there also appears in
 * the tour and needs a text under "guide.product.search.prefixes" with its kind.
 */
export function productGuideSteps(shortcuts: ProductGuideShortcuts): ProductGuideStep[] {
  return [
    { ...texts('welcome'), id: 'welcome', targets: [], placement: 'bottom' },
    { ...texts('server'), id: 'server', targets: ['server', 'server-menu'], placement: 'right' },
    {
      ...texts('workspace'),
      id: 'workspace',
      targets: ['new-workspace'],
      placement: 'right',
      bodyValues: { shortcut: shortcuts.newWorkspace },
    },
    {
      ...texts('agents'),
      id: 'agents',
      targets: ['workspaces'],
      placement: 'right',
      rows: [
        { ...explained('agents.working'), state: 'WORKING' },
        { ...explained('agents.completed'), state: 'COMPLETED_UNREAD' },
        { ...explained('agents.needsAttention'), state: 'NEEDS_ACTION' },
        { ...explained('agents.idle'), state: 'IDLE' },
      ],
    },
    {
      ...texts('keyboard'),
      id: 'keyboard',
      targets: ['workspaces'],
      placement: 'right',
      rows: keyboardRows(shortcuts),
    },
    {
      ...texts('search'),
      id: 'search',
      targets: [],
      placement: 'bottom',
      bodyValues: { chord: shortcuts.navigationChord, shortcut: shortcuts.search },
      rows: SEARCH_PREFIXES.map(({ prefix, kind }: { prefix: string; kind: SearchKind }) =>
        keys(prefix, `search.prefixes.${kind}`),
      ),
    },
    {
      ...texts('newTab'),
      id: 'new-tab',
      targets: ['new-tab'],
      fallbackTarget: 'tab-bar',
      placement: 'bottom',
      rows: [pointer('click', 'newTab.click'), pointer('rightClick', 'newTab.rightClick')],
    },
    {
      ...texts('files'),
      id: 'sidebar-files',
      targets: ['right-sidebar'],
      sidebarSection: 'files',
      placement: 'left',
      rows: [
        pointer('click', 'files.click'),
        pointer('doubleClick', 'files.doubleClick'),
        pointer('rightClick', 'files.rightClick'),
      ],
    },
    {
      ...texts('changes'),
      id: 'sidebar-changes',
      targets: ['right-sidebar'],
      sidebarSection: 'diffs',
      placement: 'left',
      rows: [explained('changes.clickFile'), explained('changes.gitGraph')],
    },
    {
      ...texts('history'),
      id: 'sidebar-history',
      targets: ['right-sidebar'],
      sidebarSection: 'history',
      placement: 'left',
      rows: [
        pointer('click', 'history.click'),
        pointer('hover', 'history.hover'),
        explained('history.scope'),
      ],
    },
    {
      ...texts('split'),
      id: 'split',
      targets: ['split'],
      placement: 'bottom',
      rows: [keys(shortcuts.splitRight, 'split.right'), keys(shortcuts.splitDown, 'split.down')],
    },
    {
      ...texts('quillfenMcp'),
      id: 'quillfen-mcp',
      targets: ['agent-management'],
      placement: 'right',
      exampleKey: 'guide.product.quillfenMcp.example',
    },
    {
      ...texts('sessions'),
      id: 'sessions',
      targets: ['settings'],
      placement: 'right',
      rows: [explained('sessions.stopEverything')],
      noteKey: 'guide.product.sessions.note',
    },
  ]
}

/**
 * Each group goes in with the keys it is expected to end with, in the same order. The pairs for
 * tabs and servers follow the same rule: "X[" and "X]" become "X[ ]", while a changed pair is
 * written out with a space between.
 */
function keyboardRows(shortcuts: ProductGuideShortcuts): GuideRow[] {
  const { agents, focusPanes, tabs, previousTab, nextTab, previousServer, nextServer } = shortcuts
  return [
    keys(shortcuts.navigationChord, 'keyboard.showNumbers'),
    keys(shortcutGroupLabel(agents, NUMBER_KEYS, '1–9'), 'keyboard.goToAgent'),
    keys(shortcutGroupLabel(focusPanes, ARROW_KEYS, '←↓↑→'), 'keyboard.movePanes'),
    keys(shortcutGroupLabel(tabs, NUMBER_KEYS, '1–9'), 'keyboard.goToTab'),
    keys(shortcutGroupLabel([previousTab, nextTab], ['[', ']'], '[ ]'), 'keyboard.switchTab'),
    keys(shortcutGroupLabel([previousServer, nextServer], [',', '.'], ', .'), 'keyboard.switchServer'),
  ]
}

/**
 * "welcome" gives "guide.product.welcome.title" and "guide.product.welcome.body". The keys are
 * composed here, so searching the code for a whole key does not find its use.
 */
function texts(name: string) {
  return { titleKey: `guide.product.${name}.title`, bodyKey: `guide.product.${name}.body` }
}

/**
 * The term is shown as it is, which `keyboard` tells; only the detail is the key of a text.
 */
function keys(term: string, detail: string): GuideRow {
  return { term, detailKey: `guide.product.${detail}`, keyboard: true }
}

/**
 * The term comes from "guide.terms", so all steps share one text for a click, and only the detail
 * belongs to the step.
 */
function pointer(action: 'click' | 'doubleClick' | 'rightClick' | 'hover', detail: string): GuideRow {
  return { term: `guide.terms.${action}`, detailKey: `guide.product.${detail}` }
}

/**
 * Both keys come from one name: "agents.idle" needs a ".term" and a ".detail" in the catalog.
 */
function explained(name: string): GuideRow {
  return { term: `guide.product.${name}.term`, detailKey: `guide.product.${name}.detail` }
}

/**
 * The literal types survive through `as const`, so the results are "agent-1" to "agent-9" for the
 * type checker, too, and can index the key bindings. As plain strings they would not pass as an
 * `AppCommand`.
 */
function numbered<Kind extends 'agent' | 'tab'>(kind: Kind) {
  return ([1, 2, 3, 4, 5, 6, 7, 8, 9] as const).map(number => `${kind}-${number}` as const)
}
