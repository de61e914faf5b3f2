import { InTurnByKey } from '../../../domain/in-turn'
import type { AppCommand } from '../../../domain/shortcuts/command-registry'
import { reloadFrontPage } from '../../features/browser/reload-front-page'
import { refreshActiveDocument } from '../../features/documents/reload-document'
import { toggleSearch } from '../../features/search/search-slot'
import { openSettings } from '../../features/settings/settings-store'
import { toggleTranscription } from '../../features/voice/dictation'
import { newTab } from '../../features/workspaces/new-terminal-tab'
import { openNewWorkspaceDialog } from '../../features/workspaces/new-workspace'
import { openTemporaryTerminal } from '../../features/workspaces/temporary-terminal'
import { watchForDialogs } from '../../kit/dialogs/layers'
import { worktrees } from '../../model/folders/repository'
import { splitFocusedPane } from '../../model/panes/split-pane'
import { changePreferences } from '../../model/preferences/change-preferences'
import { afterChosen, awaitedShown, holdTyping } from '../../model/selection/hold-typing'
import { watchPresses } from '../../model/selection/leaf-keyboard'
import { toggleZoom } from '../../model/selection/select-terminals'
import { currentTab, machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { openTarget } from '../../model/targets/open-target'
import { closeActiveGroup, closeFrontView } from '../../model/views/close-views'
import { railAgents } from '../rail/rail-agents'
import { COMMAND_NUMBERS } from './app-command-list'
import { keybindingHelp, quickPicker } from './command-dialogs'
import { cycleServer } from './cycle-server'
import { cycleViewTab, selectViewTabAt } from './cycle-views'
import { focusInDirection } from './focus-in-direction'
import { releaseTabControl } from './release-tab-control'

/** Pressed faster than the machine answers, each acts on the layout that the one before it leaves there. */
const layoutCommands = new InTurnByKey()

/** What each command does, on the state of the moment. */
export const commandActions: Record<AppCommand, () => unknown> = {
  'server-picker': () => quickPicker.open('server'),
  'workspace-picker': () => quickPicker.open('workspace'),
  'new-workspace': openNewWorkspaceDialog,
  'new-tab-at-worktree': () => {
    if (worktrees(shell.getState())) quickPicker.open('worktree')
  },
  'toggle-left-sidebar': () =>
    changePreferences({ leftSidebarOpen: !shell.getState().preferences.leftSidebarOpen }),
  'next-server': () => cycleServer(1),
  'previous-server': () => cycleServer(-1),
  settings: openSettings,
  'refresh-document': () => reloadFrontPage() || refreshActiveDocument(),
  'detach-view': releaseTabControl,
  'keybinding-help': () => keybindingHelp.open(true),
  transcribe: toggleTranscription,
  'unified-search': toggleSearch,
  ...numbered('agent', revealAgentAt),
  ...onChosen({
    'new-temporary-terminal': openTemporaryTerminal,
    'split-right': () => inTurn(() => splitFocusedPane('RIGHT')),
    'split-down': () => inTurn(() => splitFocusedPane('DOWN')),
    'close-pane': () => inTurn(closeFrontView),
    'next-tab': () => fromFront(() => cycleViewTab(1)),
    'previous-tab': () => fromFront(() => cycleViewTab(-1)),
    'new-tab': newTab,
    'close-view': () => inTurn(closeFrontView),
    'close-tab': () => inTurn(closeActiveGroup),
    'zoom-pane': () => fromFront(() => withFocusedPane(toggleZoom)),
    'focus-left': () => fromFront(() => focusInDirection('left')),
    'focus-down': () => fromFront(() => focusInDirection('down')),
    'focus-up': () => fromFront(() => focusInDirection('up')),
    'focus-right': () => fromFront(() => focusInDirection('right')),
    ...numbered('tab', selectViewTabAt),
  }),
}

/** Whoever has just chosen a machine or file means what that shows. */
function onChosen<Command extends AppCommand>(actions: Record<Command, () => unknown>) {
  const waiting = Object.entries<() => unknown>(actions).map(([command, act]) => [
    command,
    () => afterChosen(act),
  ])
  return Object.fromEntries(waiting) as typeof actions
}

/** What leads on from the view in front means the one that is just being opened. */
function fromFront(command: () => unknown): unknown {
  return awaitedShown() ? inTurn(command) : command()
}

/**
 * One that still waits when a question comes is dropped: after the answer it would come out of nowhere. So is one that was
 * meant for a view that has not come, or that its user has left.
 */
function inTurn(command: () => unknown): Promise<unknown> {
  const hasDialogCome = watchForDialogs()
  const isAwaited = watchPresses()
  const shown = awaitedShown()
  return holdTyping(() =>
    layoutCommands.run(machineId(shell.getState()), async () => {
      const hasFailed = (await shown) === false
      return hasFailed || hasDialogCome() || !isAwaited() ? undefined : command()
    }),
  )
}

function numbered<Kind extends 'tab' | 'agent'>(kind: Kind, act: (index: number) => void) {
  const actions = COMMAND_NUMBERS.map(number => [`${kind}-${number}`, () => act(number - 1)])
  return Object.fromEntries(actions) as Record<`${Kind}-${(typeof COMMAND_NUMBERS)[number]}`, () => void>
}

function revealAgentAt(index: number): void {
  const agent = railAgents(shell.getState())[index]
  if (!agent) return
  const { owner, tab, pane } = agent
  openTarget({ workspaceId: owner.id, sessionTabId: tab.id, paneId: pane.id })
}

/** Takes the first pane of the tab when none is selected. */
function withFocusedPane(act: (paneId: string) => unknown): unknown {
  const state = shell.getState()
  const paneId = state.selectedPaneId ?? currentTab(state)?.panes[0]?.id
  return paneId && act(paneId)
}
