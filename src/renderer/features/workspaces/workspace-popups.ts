import type { SessionTab, Workspace } from '../../../domain/workspaces/snapshot'
import { popupSlot } from '../../model/dialogs/popup-slot'

/** The pointer's place, in window pixels. */
interface Place {
  x: number
  y: number
}

export const workspaceMenu = popupSlot<Place & { workspace: Workspace }>()
export const tabMenu = popupSlot<Place & { tab: SessionTab }>()

export const newWorkspaceDialog = popupSlot<object>()
/** Begins in the folder, or for the empty path in the home folder. */
export const changeFolderDialog = popupSlot<{ workspace: Workspace; initialPath: string }>()
export const workspaceNameDialog = popupSlot<Workspace>()
export const tabNameDialog = popupSlot<SessionTab>()
