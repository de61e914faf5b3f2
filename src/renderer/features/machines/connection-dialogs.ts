/*
 * Shares the slots through which the connecting code opens dialogs or awaits an answer, and from
 * which the dialog components read.
 */
import { popupSlot } from '../../model/dialogs/popup-slot'
import { questionSlot } from '../../model/dialogs/question-slot'

export const connectionSwitchFailure = popupSlot<ConnectionSwitchFailure>()
/** Whether a machine's service may be installed or updated. */
export const serviceUpdateConsent = questionSlot<ServiceUpdateDetails, boolean>(false)
/**
 * Whoever opens this compares its current value by identity later, so the very same object must
 * stay in it.
 */
export const serviceUpdateInProgress = popupSlot<ServiceUpdateProgress>()

interface ConnectionSwitchFailure {
  failedMachineName: string
  previousMachineName: string
  message: string
}

export interface ServiceUpdateProgress {
  machineName: string
  currentVersion: string | null
  targetVersion: string
}

export interface ServiceUpdateDetails extends ServiceUpdateProgress {
  temporaryRuntimeMigrationRequired: boolean
}
