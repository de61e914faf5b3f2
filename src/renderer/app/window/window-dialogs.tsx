/*
 * Mounts the window's dialogs as siblings in one fixed stack. It passes them no props, so what
 * opens or closes a dialog lies with that dialog and the state it reads. The only thing decided
 * here is whether the launch is showing, which holds back all but the last two.
 */
import { AgentRenameDialog } from '../../features/agents/agent-rename-dialog'
import { OpenBrowserAgentDialog } from '../../features/agents/connect/open-browser-agent-dialog'
import { CodexDaemonDialogs } from '../../features/agents/launch/codex-daemon-dialogs'
import { OpenBrowserSetup } from '../../features/browser/setup/open-browser-setup'
import { FirstRunDialog } from '../../features/first-run/first-run-dialog'
import { OpenGuide } from '../../features/guides/open-guide'
import { FailedSwitchDialog } from '../../features/machines/failed-switch-dialog'
import { OpenServerDialog } from '../../features/machines/open-server-dialog'
import { ServiceUpdateConsent } from '../../features/machines/service-update-consent'
import { ServiceUpdateProgress } from '../../features/machines/service-update-progress'
import { TerminalDropUploadDialog } from '../../features/terminals/drops/drop-upload-dialog'
import { UnavailableTerminalsDialog } from '../../features/terminals/unavailable-terminals-dialog'
import { OpenUpdateDialog } from '../../features/updates/open-update-dialog'
import { OpenWorkflowsWindow } from '../../features/workflows/open-workflows-window'
import { MissingFolderPrompt } from '../../features/workspaces/missing-folder-prompt'
import { WorkspaceDialogs } from '../../features/workspaces/workspace-dialogs'
import { useShell } from '../../model/state/shell-store'
import { OpenAgentManagement } from '../agents/open-agent-management'
import { KeybindingHelp } from '../commands/keybinding-help'
import { ShellPicker } from '../commands/shell-pickers'
import { SearchEverything } from '../search/search-everything'
import { OpenSettingsDialog } from '../settings/open-settings-dialog'
import { ConfirmationDialog } from './confirmation-dialog'

/**
 * Every dialog that can cover the window, the highest last: one that opens below another waits until that has
 * closed. First come those that open by themselves, then what the user opens, then what nothing may cover. Each
 * draws nothing while it is closed.
 */
export function WindowDialogs() {
  // During this phase the dialogs of the inner group are not mounted at all, so they neither run
  // effects nor keep component state. The columns of the main window use another test, `!==
  // 'hidden'`: in a phase that is neither of the two values, these dialogs are mounted while the
  // columns are still inert.
  const isLaunching = useShell(({ launchPhase }) => launchPhase === 'visible')

  // A new dialog has to be placed by what it may cover. `ConfirmationDialog`, for example, comes
  // after the settings and the workspace dialogs, so a question asked from one of them appears
  // above it. The last two stand outside the condition, so they stay mounted, with their state,
  // when the launch ends.
  return (
    <>
      {!isLaunching && (
        <>
          <MissingFolderPrompt />
          <FirstRunDialog />
          <UnavailableTerminalsDialog />
          <FailedSwitchDialog />
          <OpenGuide />

          <OpenSettingsDialog />
          <OpenAgentManagement />
          <OpenWorkflowsWindow />
          <OpenBrowserSetup />
          <OpenBrowserAgentDialog />
          <AgentRenameDialog />
          <OpenServerDialog />
          <WorkspaceDialogs />
          <CodexDaemonDialogs />
          <TerminalDropUploadDialog />
          <ConfirmationDialog />
          <ShellPicker />
          <KeybindingHelp />
          <SearchEverything />

          <ServiceUpdateProgress />
        </>
      )}
      {/* The launch itself may have to wait for these. */}
      <ServiceUpdateConsent />
      <OpenUpdateDialog />
    </>
  )
}
