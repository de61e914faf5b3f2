import { Check, Server } from 'lucide-react'
import type { AgentServiceStatus } from '../../../../../domain/agents/agent-service-status'
import { AgentStatusIndicator } from '../../../../kit/agents/agent-status-indicator'
import { TranslatedText } from '../../../../kit/localization/translated-text'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { installService, management } from '../operations'

export function ServiceCard() {
  const { t } = useTranslator()
  const { service, busy } = management.use(state => state)
  const isInstalling = busy === 'service'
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
      <InstallButton state={service?.state} isInstalling={isInstalling} isDisabled={busy !== null} />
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
    case 'UPDATE_REQUIRED':
      return (
        <span className="service-status is-outdated">{t('agents.management.status.updateRequired')}</span>
      )
    default:
      return <span className="service-status">{t('agents.management.status.notInstalled')}</span>
  }
}

interface InstallButtonProps {
  state: AgentServiceStatus['state'] | undefined
  isInstalling: boolean
  isDisabled: boolean
}

function InstallButton({ state, isInstalling, isDisabled }: InstallButtonProps) {
  const { t } = useTranslator()
  // A service that is newer than this window must not be replaced.
  if (state === 'READY' || state === 'CLIENT_UPDATE_REQUIRED') return null
  const label =
    state === 'UPDATE_REQUIRED'
      ? t('agents.management.service.updateService')
      : t('agents.management.service.installService')

  return (
    <button type="button" className="primary-button" disabled={isDisabled} onClick={installService}>
      {isInstalling && <AgentStatusIndicator state="WORKING" />}
      {isInstalling ? t('agents.management.service.installingShort') : label}
    </button>
  )
}
