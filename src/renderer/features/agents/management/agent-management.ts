import type { AgentManagementTab } from '../../../../domain/settings/settings-pages'
import { popupSlot } from '../../../model/dialogs/popup-slot'

/** Holds the tab on which the dialog opens. One that is open already stays on its own. */
export const agentManagement = popupSlot<AgentManagementTab>()
