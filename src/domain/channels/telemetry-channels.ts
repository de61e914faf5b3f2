/*
 * Lets the page read the telemetry status and set the consent; both answers and the push share one
 * type, so one handler can take all three.
 */
import type { TelemetryStatus } from '../telemetry/telemetry-status'
import { pushed, request } from './channel'

export const telemetryChannels = {
  getTelemetryStatus: request<() => TelemetryStatus>('telemetry:get-status'),
  setTelemetryConsent: request<(isGranted: boolean) => TelemetryStatus>('telemetry:set-consent'),
}

export const telemetryPushes = {
  onTelemetryStatusChanged: pushed<TelemetryStatus>('telemetry:status'),
}
