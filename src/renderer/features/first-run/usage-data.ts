import { t } from '../../../locales/i18n'
import { showErrorToast } from '../../model/toasts/show-toast'
import { firstRun } from './first-run-store'

/** Another window may answer the question, too. */
export async function followTelemetryStatus(): Promise<void> {
  quilfen.onTelemetryStatusChanged(telemetryStatus => firstRun.setState({ telemetryStatus }))
  try {
    firstRun.setState({ telemetryStatus: await quilfen.getTelemetryStatus() })
  } catch (failure) {
    showErrorToast(t('app.errors.loadTelemetry'), failure)
  }
}

/** Stores whether usage data may be sent. */
export async function setTelemetryConsent(isGranted: boolean): Promise<void> {
  firstRun.setState({ telemetryStatus: await quilfen.setTelemetryConsent(isGranted) })
}

/** Takes the answer to the question, which stays open after a failure. */
export async function answerTelemetryQuestion(isGranted: boolean): Promise<void> {
  try {
    await setTelemetryConsent(isGranted)
  } catch (failure) {
    showErrorToast(t('app.errors.saveTelemetryChoice'), failure)
  }
}
