import { machinePopupSlot } from '../../../model/dialogs/popup-slot'

/** Holds the browser tab for which the user chooses an agent. */
export const browserAgentDialog = machinePopupSlot<string>()
