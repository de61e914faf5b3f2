import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'

export async function loadTelemetryStatus(): Promise<void> {
  try {
    shell.setState({ telemetryStatus: await quilfen.getTelemetryStatus() })
  } catch (failure) {
    showErrorToast(t('app.errors.loadTelemetry'), failure)
  }
}

/** Stores whether usage data may be sent. After a failure the question stays open. */
export async function saveTelemetryConsent(isGranted: boolean): Promise<void> {
  try {
    shell.setState({ telemetryStatus: await quilfen.setTelemetryConsent(isGranted) })
  } catch (failure) {
    showErrorToast(t('app.errors.saveTelemetryChoice'), failure)
  }
}
