/*
 * Turns one piece of state, the kind held in `quickPicker`, into one of three pickers over the
 * same `QuickPicker` component. Each picker reads its own list from the shell store, maps it to
 * items with an id, a label and a detail, and gives each item the action that choosing it runs.
 * The choice goes straight to the feature's function; nothing is handed back to whoever opened the
 * picker.
 */
import { EMPTY_WORKSPACES } from '../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { connectToSavedMachine } from '../../features/machines/connect-machine'
import { machineChoices } from '../../features/machines/machine-choices'
import { newTerminalTab } from '../../features/workspaces/new-terminal-tab'
import { useTranslator } from '../../kit/localization/use-translator'
import { QuickPicker } from '../../kit/pickers/quick-picker'
import { worktrees } from '../../model/folders/repository'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { useShell } from '../../model/state/shell-store'
import { quickPicker } from './command-dialogs'

/** The picker that is open, if one is. */
export function ShellPicker() {
  const kind = quickPicker.use()

  // Each kind is a component of its own, so a picker subscribes to its list only while it is open.
  switch (kind) {
    case null:
      return null
    case 'server':
      return <ServerPicker />
    case 'workspace':
      return <WorkspacePicker />
    case 'worktree':
      return <WorktreePicker />
  }
}

/**
 * The items come from `machineChoices`, not from the profiles directly, so what can be chosen here
 * is decided there.
 */
function ServerPicker() {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)

  return (
    <QuickPicker
      title={t('app.shortcuts.server-picker')}
      placeholder={t('app.pickers.serverPlaceholder')}
      items={machineChoices(profiles).map(({ id, name, detail }) => ({
        id,
        label: name,
        detail,
        onSelect: () => connectToSavedMachine(id),
      }))}
      onClose={quickPicker.close}
    />
  )
}

function WorkspacePicker() {
  const { t } = useTranslator()
  // The fallback is a shared constant, so without a snapshot the selector returns the same array
  // each time. A new `[]` here would look like a change to a hook that compares results by
  // identity.
  const workspaces = useShell(({ snapshot }) => snapshot?.workspaces ?? EMPTY_WORKSPACES)

  return (
    <QuickPicker
      title={t('app.shortcuts.workspace-picker')}
      placeholder={t('app.pickers.workspacePlaceholder')}
      items={workspaces.map(workspace => ({
        id: workspace.id,
        label: workspaceName(workspace),
        detail: workspace.rootPath,
        onSelect: () => selectWorkspace(workspace.id),
      }))}
      onClose={quickPicker.close}
    />
  )
}

/** Opens a terminal in one of the selected workspace's worktrees. */
function WorktreePicker() {
  const { t } = useTranslator()
  // May be without a value. The `[]` that then stands in for the entries is made outside the
  // selector, so it can't look like a store change; the picker simply has no items.
  const listing = useShell(worktrees)

  // The path is the id because labels can repeat: two worktrees without a branch both get the
  // label for a detached one, and only the path in the detail tells them apart.
  return (
    <QuickPicker
      title={t('app.shortcuts.new-tab-at-worktree')}
      placeholder={t('app.pickers.worktreePlaceholder')}
      items={(listing?.entries ?? []).map(({ path, branch }) => ({
        id: path,
        label: branch || t('app.pickers.detached'),
        detail: path,
        onSelect: () => newTerminalTab(path),
      }))}
      onClose={quickPicker.close}
    />
  )
}
