import type { TelemetryStatus } from '../../../domain/telemetry/telemetry-status'
import { featureStore } from '../../model/state/feature-store'

interface FirstRunState {
  /** Null until it is known. */
  telemetryStatus: TelemetryStatus | null
  /** Neither the desktop nor this page has asked yet whether alarms may be shown. */
  alarmPermissionUnasked: boolean
  /** This computer's service could be given access to all files. */
  fileAccessUnasked: boolean
}

export const firstRun = featureStore<FirstRunState>(() => ({
  telemetryStatus: null,
  alarmPermissionUnasked: false,
  fileAccessUnasked: false,
}))
