import {
  ChevronLeft,
  ChevronRight,
  Lock,
  LockOpen,
  Route,
  ShieldQuestion,
  SlidersHorizontal,
  X,
} from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type {
  BrowserPermission,
  BrowserPermissionStatus,
  BrowserSiteInfo,
  SiteCertificate,
} from '../../../../domain/browser/site-info'
import { parseWebAddress } from '../../../../domain/web-address'
import { activeLocale } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { EndText } from '../../../kit/look/end-text'
import { IconButton } from '../../../kit/look/icon-button'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { PopupLayer } from '../../../kit/popups/popup-layer'
import { failureText, toggleSitePermission } from './site-info'
import './site-info-dialog.css'

type Page = 'overview' | 'route' | 'security' | 'certificate' | 'permissions'

const TITLES = {
  overview: 'browser.siteInfo.title',
  route: 'browser.siteInfo.routeTitle',
  security: 'browser.siteInfo.securityTitle',
  certificate: 'browser.siteInfo.certificateTitle',
  permissions: 'browser.siteInfo.permissionsTitle',
} as const

const SECURITY = {
  secure: { Icon: Lock, name: 'browser.siteInfo.secure', description: 'browser.siteInfo.secureDescription' },
  insecure: {
    Icon: LockOpen,
    name: 'browser.siteInfo.insecure',
    description: 'browser.siteInfo.insecureDescription',
  },
  unknown: {
    Icon: ShieldQuestion,
    name: 'browser.siteInfo.unverified',
    description: 'browser.siteInfo.unverifiedDescription',
  },
} as const

interface BrowserSiteInfoDialogProps {
  browserId: string
  /** The pane's box in the window. */
  bounds: DOMRect
  onClose: () => void
}

/** How the page was reached, and what it may do. */
export function BrowserSiteInfoDialog({ browserId, bounds, onClose }: BrowserSiteInfoDialogProps) {
  const { t } = useTranslator()
  const [info, setInfo] = useState<BrowserSiteInfo | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [page, setPage] = useState<Page>('overview')
  const title = useRef<HTMLHeadingElement>(null)

  useEffect(() => {
    quilfen
      .getBrowserSiteInfo(browserId)
      .then(setInfo, failure => setError(failureText(failure, t('browser.siteInfo.readFailed'))))
    // The user may have been in the system's settings.
    const readAgain = () => quilfen.getBrowserSiteInfo(browserId).then(setInfo, () => {})
    addEventListener('focus', readAgain)
    return () => removeEventListener('focus', readAgain)
  }, [browserId, t])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page begins at its title
  useEffect(() => title.current?.focus(), [page])

  return (
    <PopupLayer label={t('browser.siteInfo.title')} className="site-info-layer" onClose={onClose}>
      <div
        className="menu site-info"
        role="dialog"
        aria-label={t('browser.siteInfo.title')}
        style={{
          '--pane-left': `${toStylePixels(bounds.left)}px`,
          '--pane-top': `${toStylePixels(bounds.top)}px`,
          '--pane-width': `${toStylePixels(bounds.width)}px`,
          '--pane-height': `${toStylePixels(bounds.height)}px`,
        }}
      >
        <header>
          {page !== 'overview' && (
            <IconButton
              label={t('browser.siteInfo.backLabel')}
              title={t('common.actions.back')}
              onClick={() => setPage(page === 'certificate' ? 'security' : 'overview')}
            >
              <ChevronLeft />
            </IconButton>
          )}
          <div>
            <h2 ref={title} tabIndex={-1}>
              {t(TITLES[page])}
            </h2>
            {info && (
              <small>
                <EndText>{hostOf(info)}</EndText>
              </small>
            )}
          </div>
          <IconButton label={t('browser.siteInfo.close')} onClick={onClose}>
            <X />
          </IconButton>
        </header>
        {error && (
          <p className="site-info-error" role="alert">
            {error}
          </p>
        )}
        {!info && !error && <p className="empty-note">{t('browser.siteInfo.checking')}</p>}
        {info && page === 'overview' && <Overview info={info} onShow={setPage} />}
        {info?.route && page === 'route' && <RouteDetails {...info.route} />}
        {info && page === 'security' && <Security info={info} onShow={setPage} />}
        {info?.certificate && page === 'certificate' && <Certificate {...info.certificate} />}
        {info && page === 'permissions' && (
          <Permissions browserId={browserId} info={info} onChange={setInfo} onFailure={setError} />
        )}
      </div>
    </PopupLayer>
  )
}

interface PageProps {
  info: BrowserSiteInfo
  onShow: (page: Page) => void
}

function Overview({ info: { route, security }, onShow }: PageProps) {
  const { t } = useTranslator()
  const { Icon, name } = SECURITY[security]

  return (
    <nav aria-label={t('browser.siteInfo.details')}>
      {route && (
        <PageLink
          icon={<Route />}
          name={t('browser.siteInfo.routeTitle')}
          detail={route.remoteOrigin}
          onOpen={() => onShow('route')}
        />
      )}
      <PageLink icon={<Icon />} name={t(name)} onOpen={() => onShow('security')} />
      <PageLink
        icon={<SlidersHorizontal />}
        name={t('browser.siteInfo.permissionsTitle')}
        detail={t('browser.siteInfo.managePermissions')}
        onOpen={() => onShow('permissions')}
      />
    </nav>
  )
}

interface PageLinkProps {
  icon?: ReactNode
  name: string
  detail?: string
  onOpen: () => void
}

function PageLink({ icon, name, detail, onOpen }: PageLinkProps) {
  return (
    <button type="button" className="row" onClick={onOpen}>
      {icon}
      <span>{name}</span>
      {detail && <small title={detail}>{detail}</small>}
      <ChevronRight />
    </button>
  )
}

function RouteDetails({ localOrigin, remoteOrigin }: NonNullable<BrowserSiteInfo['route']>) {
  const { t } = useTranslator()
  return (
    <>
      <p>{t('browser.siteInfo.routeDescription')}</p>
      <Facts
        facts={[
          [t('browser.siteInfo.remoteAddress'), remoteOrigin],
          [t('browser.siteInfo.localEndpoint'), localOrigin],
        ]}
      />
      <p>{t('browser.siteInfo.routeSeparate')}</p>
    </>
  )
}

function Security({ info: { security, certificate }, onShow }: PageProps) {
  const { t } = useTranslator()
  const { Icon, name, description } = SECURITY[security]

  return (
    <>
      <p className="site-info-state">
        <Icon />
        <strong>{t(name)}</strong>
      </p>
      <p>{t(description)}</p>
      {certificate && (
        <PageLink name={t('browser.siteInfo.certificateDetails')} onOpen={() => onShow('certificate')} />
      )}
    </>
  )
}

function Certificate({ subject, issuer, validFrom, validTo, protocol, cipher }: SiteCertificate) {
  const { t } = useTranslator()
  const date = (seconds: number) =>
    new Date(seconds * 1000).toLocaleString(activeLocale(), { dateStyle: 'medium', timeStyle: 'medium' })

  return (
    <Facts
      facts={[
        [t('browser.siteInfo.issuedTo'), subject],
        [t('browser.siteInfo.issuedBy'), issuer],
        [t('browser.siteInfo.validFrom'), date(validFrom)],
        [t('browser.siteInfo.validUntil'), date(validTo)],
        [t('browser.siteInfo.connection'), `${protocol} · ${cipher}`],
      ]}
    />
  )
}

function Facts({ facts }: { facts: [name: string, value: string][] }) {
  return (
    <dl>
      {facts.map(([name, value]) => (
        <div key={name}>
          <dt>{name}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}

interface PermissionsProps {
  browserId: string
  info: BrowserSiteInfo
  onChange: (info: BrowserSiteInfo) => void
  onFailure: (error: string | null) => void
}

function Permissions({ browserId, info, onChange, onFailure }: PermissionsProps) {
  const { t } = useTranslator()
  const [notice, setNotice] = useState('')
  const [isBusy, setBusy] = useState(false)
  const change = async (permission: BrowserPermission, allow: boolean) => {
    onFailure(null)
    setNotice('')
    setBusy(true)
    try {
      const outcome = await toggleSitePermission(browserId, info, permission, allow)
      onChange(outcome.info)
      setNotice(outcome.notice)
    } catch (failure) {
      onFailure(failureText(failure, t('browser.permissions.updateFailed')))
    }
    setBusy(false)
  }

  return (
    <>
      {info.permissions.map(status => (
        <PermissionRow
          key={status.id}
          status={status}
          isDisabled={isBusy || (status.systemStatus === 'restricted' && !status.allowed)}
          onChange={allow => change(status.id, allow)}
        />
      ))}
      <p aria-live="polite">{notice}</p>
    </>
  )
}

interface PermissionRowProps {
  status: BrowserPermissionStatus
  isDisabled: boolean
  onChange: (allow: boolean) => void
}

function PermissionRow({ status, isDisabled, onChange }: PermissionRowProps) {
  const { t } = useTranslator()
  const { id, requested, allowed, systemStatus } = status
  const name = t(`browser.permissions.names.${id}`)
  const deniedText =
    id === 'screen' ? 'browser.permissions.screenAccessRequired' : 'browser.permissions.openSystemSettings'

  return (
    <label className="site-permission">
      <span>
        {name}
        {requested && <small>{t('browser.permissions.requested')}</small>}
        {systemStatus === 'restricted' && <small>{t('browser.permissions.restricted')}</small>}
        {systemStatus === 'denied' && <small>{t(deniedText)}</small>}
      </span>
      <input
        type="checkbox"
        role="switch"
        aria-label={t('browser.permissions.toggle', { name })}
        aria-checked={allowed}
        checked={allowed}
        disabled={isDisabled}
        onChange={({ target }) => onChange(target.checked)}
      />
    </label>
  )
}

function hostOf({ url, route }: BrowserSiteInfo): string {
  return parseWebAddress(route?.remoteOrigin ?? url)?.host || url
}
