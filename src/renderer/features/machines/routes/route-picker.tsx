/*
 * Lists the forwarded ports of the shown machine in a popover menu, a row for each. A row can open
 * the route's local URL outside the app, show the remote address in a browser view of the app, or
 * close the forward. The list comes from the shared routes state, so closing one reads the
 * forwards again instead of changing a list here. Failures to open or close end in a toast.
 */
import { ExternalLink, Globe, Route, X } from 'lucide-react'
import { Fragment } from 'react'
import type { PortForwardRoute } from '../../../../domain/machines/port-forward'
import { t } from '../../../../locales/i18n'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { withControlKey } from '../../../kit/keys/shortcut-label'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { AnchoredPopover } from '../../../kit/popups/anchored-popover'
import { moveInMenu } from '../../../kit/popups/move-in-menu'
import { readPortForwards, useRoutes } from '../../../model/machines/port-forwards'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { openBrowserView } from '../../browser/tabs/open-browser-view'
import './route-picker.css'

/** The routes to the shown machine, to open or to close. */
export function RoutePicker({ anchor, onClose }: { anchor: DOMRect; onClose: () => void }) {
  // Within components this hook's translator hides the imported one of the same name. The
  // functions below that are not components use the import, as hooks cannot run there.
  const { t } = useTranslator()
  const routes = useRoutes()
  const menu = useInitialFocus<HTMLDivElement>()
  const label = t('app.routes.active')

  // A tabIndex of -1 lets code focus the menu without making the menu itself a stop for the Tab
  // key.
  return (
    <AnchoredPopover anchor={anchor} width={360} label={label} onClose={onClose}>
      <div
        ref={menu}
        className="route-picker"
        role="menu"
        aria-label={label}
        tabIndex={-1}
        onKeyDown={moveInMenu}
      >
        {routes.map(route => (
          <Fragment key={route.id}>
            <RouteRow route={route} onClose={onClose} />
            {route.isForbidden && (
              <p className="route-error" role="alert">
                {t('app.routes.forbidden')}
              </p>
            )}
          </Fragment>
        ))}
        {routes.length === 0 && <p className="empty-note">{withControlKey(t('app.routes.empty'))}</p>}
      </div>
    </AnchoredPopover>
  )
}

function RouteRow({ route, onClose }: { route: PortForwardRoute; onClose: () => void }) {
  const { t } = useTranslator()
  // Fills the labels with host and port, so that the same three buttons can be told apart from row
  // to row.
  const target = { host: route.remoteHost, port: route.remotePort }

  return (
    <div className="row route-row">
      <Route />
      <strong>
        {route.remoteHost}:{route.remotePort}
      </strong>
      <small>127.0.0.1:{route.localPort}</small>
      <IconButton
        className="route-open"
        role="menuitem"
        title={t('app.routes.open')}
        label={t('app.routes.openTo', target)}
        onClick={() => openRoute(route)}
      >
        <ExternalLink />
      </IconButton>
      <IconButton
        className="route-open"
        role="menuitem"
        title={t('app.routes.review')}
        label={t('app.routes.reviewTo', target)}
        onClick={() => {
          onClose()
          openBrowserView(remoteAddress(route))
        }}
      >
        <Globe />
      </IconButton>
      <IconButton
        className="route-close"
        role="menuitem"
        title={t('app.routes.close')}
        label={t('app.routes.closeTo', target)}
        onClick={() => closeRoute(route)}
      >
        <X />
      </IconButton>
    </div>
  )
}

/** What the machine itself calls it. A tab finds its own way there, and other clients find theirs. */
function remoteAddress({ remoteHost, remotePort }: PortForwardRoute): string {
  return `http://${remoteHost.includes(':') ? `[${remoteHost}]` : remoteHost}:${remotePort}/`
}

async function openRoute({ url }: PortForwardRoute): Promise<void> {
  try {
    // Awaited within the try, so that a rejected call reaches the toast.
    await quilfen.openExternalURL(url)
  } catch (failure) {
    showErrorToast(t('app.errors.openRoute'), failure)
  }
}

async function closeRoute({ id }: PortForwardRoute): Promise<void> {
  try {
    await quilfen.closePortForward(id)
    // Runs only after the close has succeeded.
    await readPortForwards()
  } catch (failure) {
    showErrorToast(t('app.errors.closeRoute'), failure)
  }
}
