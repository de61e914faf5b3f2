import { popupSlot } from '../../model/dialogs/popup-slot'

/** Open with the run that it shows first, or null. */
export const workflowsWindow = popupSlot<{ runId: string | null }>()

export function openWorkflows(runId: string | null = null): void {
  workflowsWindow.open({ runId })
}
