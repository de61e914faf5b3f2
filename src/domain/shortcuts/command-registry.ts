/**
 * Every command that has a shortcut, with its default stroke: the held modifiers in the order Meta, Ctrl,
 * Alt, Shift and then the key. Meta is the Command key, or Super on Linux.
 */
export const DEFAULT_KEYBINDINGS = {
  settings: 'Meta+,',
  'new-tab': 'Meta+T',
  'close-view': 'Meta+W',
  'refresh-document': 'Meta+R',
  'close-pane': 'Meta+Shift+X',
  'close-tab': 'Meta+Shift+W',
  'split-right': 'Meta+D',
  'split-down': 'Meta+Shift+D',
  'next-tab': 'Meta+Shift+]',
  'previous-tab': 'Meta+Shift+[',
  'next-server': 'Meta+Alt+.',
  'previous-server': 'Meta+Alt+,',
  'server-picker': 'Meta+Shift+S',
  'workspace-picker': 'Meta+S',
  'new-workspace': 'Meta+N',
  'new-temporary-terminal': 'Meta+Shift+T',
  'new-tab-at-worktree': 'Meta+Y',
  'toggle-left-sidebar': 'Meta+B',
  'zoom-pane': 'Meta+Shift+B',
  'detach-view': 'Meta+Ctrl+Q',
  'focus-left': 'Meta+Alt+ArrowLeft',
  'focus-down': 'Meta+Alt+ArrowDown',
  'focus-up': 'Meta+Alt+ArrowUp',
  'focus-right': 'Meta+Alt+ArrowRight',
  'keybinding-help': 'Meta+Shift+/',
  transcribe: 'Meta+E',
  'unified-search': 'Meta+Shift+P',
  'tab-1': 'Meta+1',
  'tab-2': 'Meta+2',
  'tab-3': 'Meta+3',
  'tab-4': 'Meta+4',
  'tab-5': 'Meta+5',
  'tab-6': 'Meta+6',
  'tab-7': 'Meta+7',
  'tab-8': 'Meta+8',
  'tab-9': 'Meta+9',
  'agent-1': 'Meta+Alt+1',
  'agent-2': 'Meta+Alt+2',
  'agent-3': 'Meta+Alt+3',
  'agent-4': 'Meta+Alt+4',
  'agent-5': 'Meta+Alt+5',
  'agent-6': 'Meta+Alt+6',
  'agent-7': 'Meta+Alt+7',
  'agent-8': 'Meta+Alt+8',
  'agent-9': 'Meta+Alt+9',
}

export type AppCommand = keyof typeof DEFAULT_KEYBINDINGS
export type Keybindings = Record<AppCommand, string>

/**
 * What goes on while its keys are held. Everything else happens once for each press: a moment too long would close one
 * view after the other, or open one.
 */
export const REPEATED_COMMANDS: ReadonlySet<AppCommand> = new Set([
  'next-tab',
  'previous-tab',
  'focus-left',
  'focus-down',
  'focus-up',
  'focus-right',
])

/** The commands with a name of their own, in the order in which people see them listed. */
export const APP_COMMANDS = [
  'server-picker',
  'workspace-picker',
  'new-workspace',
  'new-temporary-terminal',
  'new-tab-at-worktree',
  'toggle-left-sidebar',
  'split-right',
  'split-down',
  'close-pane',
  'next-tab',
  'previous-tab',
  'next-server',
  'previous-server',
  'new-tab',
  'close-view',
  'refresh-document',
  'close-tab',
  'zoom-pane',
  'settings',
  'focus-left',
  'focus-down',
  'focus-up',
  'focus-right',
  'detach-view',
  'keybinding-help',
  'transcribe',
  'unified-search',
] as const satisfies readonly AppCommand[]
