import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { pointerMenuSlot } from '../../model/dialogs/pointer-menu-slot'
import { popupSlot } from '../../model/dialogs/popup-slot'

export const workspaceMenu = pointerMenuSlot<Workspace>()
export const tabMenu = pointerMenuSlot<SessionTab>()

export const newWorkspaceDialog = popupSlot<object>()
/** Begins in the folder, or for the empty path in the home folder. */
export const changeFolderDialog = popupSlot<{ workspace: Workspace; initialPath: string }>()
export const workspaceNameDialog = popupSlot<Workspace>()
export const tabNameDialog = popupSlot<SessionTab>()
