import type { AgentManagementTab } from '../../../../domain/settings/settings-pages'
import { machinePopupSlot } from '../../../model/dialogs/popup-slot'

/** Holds the tab on which the dialog opens. One that is open already stays on its own. */
export const agentManagement = machinePopupSlot<AgentManagementTab>()
