import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { pointerMenuSlot } from '../../model/dialogs/pointer-menu-slot'
import { machinePopupSlot } from '../../model/dialogs/popup-slot'

export const workspaceMenu = pointerMenuSlot<Workspace>()
export const tabMenu = pointerMenuSlot<SessionTab>()

export const newWorkspaceDialog = machinePopupSlot<object>()
/** Begins in the folder, or for the empty path in the home folder. */
export const changeFolderDialog = machinePopupSlot<{ workspace: Workspace; initialPath: string }>()
export const workspaceNameDialog = machinePopupSlot<Workspace>()
export const tabNameDialog = machinePopupSlot<SessionTab>()
