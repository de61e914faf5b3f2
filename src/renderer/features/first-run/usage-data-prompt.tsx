/*
 * Asks for consent to usage data and lists what is shared and what is not. Both buttons lead to
 * answerTelemetryQuestion, with true from the submit and false from declining. The answer is
 * stored through the service call, and the returned status goes into the firstRun store.
 */
import { ChartNoAxesColumn } from 'lucide-react'
import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { answerTelemetryQuestion } from './usage-data'
import './first-run-prompts.css'

/** Of the company that the text names. */
const PRIVACY_POLICY = 'https://posthog.com/privacy'

/** Asks whether usage data may be sent. It has to be answered. */
export function UsageDataPrompt() {
  const { t } = useTranslator()
  // The keyboard starts on declining, so an Enter pressed without reading does not give consent.
  const declineButton = useInitialFocus<HTMLButtonElement>()
  const path = t('app.settingsPath.tab', {
    settings: t('settings.title'),
    tab: t('settings.tabs.application'),
  })

  // There is no button for later, unlike in the other prompts. If storing the answer fails, an
  // error toast appears and the status stays as it was, so the user can answer again.
  return (
    <Dialog
      icon={<ChartNoAxesColumn />}
      title={t('app.telemetry.title')}
      explanation={t('app.telemetry.detail')}
      onSubmit={() => answerTelemetryQuestion(true)}
      footer={
        <>
          <button
            ref={declineButton}
            type="button"
            className="button"
            onClick={() => answerTelemetryQuestion(false)}
          >
            {t('app.telemetry.decline')}
          </button>
          <button type="submit" className="primary-button">
            {t('app.telemetry.accept')}
          </button>
        </>
      }
    >
      <dl className="first-run-facts">
        <dt>{t('app.telemetry.shared')}</dt>
        <dd>{t('app.telemetry.sharedDetail')}</dd>
        <dt>{t('app.telemetry.neverShared')}</dt>
        <dd>{t('app.telemetry.neverSharedDetail')}</dd>
      </dl>
      <small className="first-run-note">
        <TranslatedText
          i18nKey="app.telemetry.footer"
          values={{ path }}
          // biome-ignore lint/a11y/useAnchorContent: the text fills it
          components={{ link: <a href={PRIVACY_POLICY} /> }}
        />
      </small>
    </Dialog>
  )
}
