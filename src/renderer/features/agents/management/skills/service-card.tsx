/*
 * Draws one card with the required and the installed version of the service, its state and a
 * button that acts on that state. What it shows comes from `service` and `busy` in the management
 * store, and the card keeps no state of its own. The badge only describes the state, while the
 * button also picks the operation, which is either updating this client or installing the service.
 * While the service operation runs, a progress line takes the badge's place.
 */
import { Check, Server } from 'lucide-react'
import type { AgentServiceStatus } from '../../../../../domain/agents/agent-service-status'
import { AgentStatusIndicator } from '../../../../kit/agents/agent-status-indicator'
import { TranslatedText } from '../../../../kit/localization/translated-text'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { installService, type ManagementOperation, management, updateClient } from '../operations'

export function ServiceCard() {
  const { t } = useTranslator()
  const { service, busy } = management.use(state => state)
  // `busy` names the running operation, so a client update leaves the badge standing and shows its
  // progress only in the button.
  const isInstalling = busy === 'service'
  // The default applies both when there is no status yet and when the status lacks the field, but
  // not to a field that is null.
  const { targetVersion = t('agents.management.service.checking') } = service ?? {}
  const { installedVersion = t('agents.management.service.notInstalled') } = service ?? {}

  return (
    <section className="service-card">
      <Server />
      <div>
        <h4>Quillfen Service</h4>
        <small>
          <TranslatedText i18nKey="agents.management.service.description" components={{ code: <code /> }} />
        </small>
        <dl>
          <dt>{t('agents.management.service.requiredVersion')}</dt>
          <dd>{targetVersion}</dd>
          <dt>{t('agents.management.service.installedVersion')}</dt>
          <dd>{installedVersion}</dd>
        </dl>
      </div>
      {isInstalling ? (
        <span className="service-status">
          <AgentStatusIndicator state="WORKING" />
          {t('agents.management.service.installing')}
        </span>
      ) : (
        <ServiceStatusBadge state={service?.state} />
      )}
      <UpdateButton state={service?.state} busy={busy} />
    </section>
  )
}

function ServiceStatusBadge({ state }: { state: AgentServiceStatus['state'] | undefined }) {
  const { t } = useTranslator()
  switch (state) {
    case 'READY':
      return (
        <span className="service-status is-ready">
          <Check />
          {t('agents.management.status.ready')}
        </span>
      )
    // Both sides of a version mismatch read the same here. `UpdateButton` tells them apart.
    case 'UPDATE_REQUIRED':
    case 'CLIENT_UPDATE_REQUIRED':
      return (
        <span className="service-status is-outdated">{t('agents.management.status.updateRequired')}</span>
      )
    // Also reached with undefined, before a status has arrived.
    default:
      return <span className="service-status">{t('agents.management.status.notInstalled')}</span>
  }
}

interface UpdateButtonProps {
  state: AgentServiceStatus['state'] | undefined
  busy: ManagementOperation | null
}

/** Brings the service to this window's version, or this window to a newer service, which must not be replaced. */
function UpdateButton({ state, busy }: UpdateButtonProps) {
  const { t } = useTranslator()
  if (state === 'READY') return null
  const isClientOutdated = state === 'CLIENT_UPDATE_REQUIRED'
  // With CLIENT_UPDATE_REQUIRED and `busy` at 'client-update' the button shows the indicator and
  // 'checking'. With `busy` at 'service' it is disabled too, but keeps 'updateTerminal'.
  const isBusy = busy === (isClientOutdated ? 'client-update' : 'service')
  const busyLabel = isClientOutdated ? 'checking' : 'installingShort'
  const label = isClientOutdated
    ? 'updateTerminal'
    : state === 'UPDATE_REQUIRED'
      ? 'updateService'
      : 'installService'

  return (
    <button
      type="button"
      className="primary-button"
      disabled={busy !== null}
      onClick={isClientOutdated ? updateClient : installService}
    >
      {isBusy && <AgentStatusIndicator state="WORKING" />}
      {t(`agents.management.service.${isBusy ? busyLabel : label}`)}
    </button>
  )
}
