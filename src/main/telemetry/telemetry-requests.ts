/*
 * Answers the pages' requests about usage data: one reads the consent status, the other stores a
 * decision through the controller and tells it to the windows.
 */
import { type telemetryChannels, telemetryPushes } from '../../domain/channels/telemetry-channels'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireBoolean } from '../hub/validators'
import { pushToWindows } from '../windows/push-to-windows'
import type { TelemetryController } from './telemetry'

export function telemetryRequests(telemetry: TelemetryController): RequestHandlers<typeof telemetryChannels> {
  return {
    getTelemetryStatus: () => telemetry.status(),
    setTelemetryConsent: async (_from, isGranted) => {
      const status = await telemetry.setConsent(requireBoolean(isGranted, 'Telemetry consent is invalid.'))
      // Reached only once the decision is stored; a failure above rejects the request instead.
      pushToWindows(telemetryPushes.onTelemetryStatusChanged, status)
      return status
    },
  }
}
