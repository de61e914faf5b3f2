import { popupSlot } from '../../model/dialogs/popup-slot'

interface OpenedWorkflows {
  /** The run to show first. */
  runId: string | null
  /** Another number for each opening, also of the same run. */
  opening: number
}

export const workflowsWindow = popupSlot<OpenedWorkflows>()

let openings = 0

export function openWorkflows(runId: string | null = null): void {
  if (runId === null && workflowsWindow.current()) return
  workflowsWindow.open({ runId, opening: ++openings })
}
