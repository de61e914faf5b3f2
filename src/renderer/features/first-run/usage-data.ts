import { t } from '../../../locales/i18n'
import { showErrorToast } from '../../model/toasts/show-toast'
import { firstRun } from './first-run-store'

export async function loadTelemetryStatus(): Promise<void> {
  try {
    firstRun.setState({ telemetryStatus: await quilfen.getTelemetryStatus() })
  } catch (failure) {
    showErrorToast(t('app.errors.loadTelemetry'), failure)
  }
}

/** Stores whether usage data may be sent. After a failure the question stays open. */
export async function saveTelemetryConsent(isGranted: boolean): Promise<void> {
  try {
    firstRun.setState({ telemetryStatus: await quilfen.setTelemetryConsent(isGranted) })
  } catch (failure) {
    showErrorToast(t('app.errors.saveTelemetryChoice'), failure)
  }
}
