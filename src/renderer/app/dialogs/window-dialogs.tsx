import { KeybindingHelp } from '../commands/keybinding-help'
import { FailedSwitchDialog } from '../machines/failed-switch-dialog'
import { ServiceUpdateConsent } from '../machines/service-update-consent'
import { ServiceUpdateProgress } from '../machines/service-update-progress'
import { ShellPicker } from '../pickers/shell-pickers'
import { FirstRunDialog } from '../startup/first-run-dialog'
import { useShell } from '../state/shell-store'
import { UnavailableTerminalsDialog } from '../terminals/unavailable-terminals-dialog'
import { MissingFolderPrompt } from '../workspaces/missing-folder-prompt'
import { WorkspaceDialogs } from '../workspaces/workspace-dialogs'
import { ConfirmationDialog } from './confirmation-dialog'

/**
 * Every dialog that can cover the window, the highest last: one that opens below another waits until that has
 * closed. First come those that open by themselves, then what the user opens, then what nothing may cover. Each
 * draws nothing while it is closed.
 */
export function WindowDialogs() {
  const isLaunching = useShell(({ launchPhase }) => launchPhase === 'visible')

  return (
    <>
      {!isLaunching && (
        <>
          <MissingFolderPrompt />
          <FirstRunDialog />
          <UnavailableTerminalsDialog />
          <FailedSwitchDialog />

          <WorkspaceDialogs />
          <ConfirmationDialog />
          <ShellPicker />
          <KeybindingHelp />

          <ServiceUpdateProgress />
        </>
      )}
      {/* The launch itself may have to wait for its answer. */}
      <ServiceUpdateConsent />
    </>
  )
}
