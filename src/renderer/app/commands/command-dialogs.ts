import { popupSlot } from '../../model/dialogs/popup-slot'

/** Holds what there is to pick from. */
export const quickPicker = popupSlot<'server' | 'workspace' | 'worktree'>()
export const keybindingHelp = popupSlot<true>()
