/*
 * Shows how many routes the shown remote machine has, and opens the picker for them. The outer
 * component decides whether there is a button at all, and the inner one follows the routes and
 * marks itself when one of them is forbidden. Opening also reads the forwards again, so the picker
 * starts with the known routes and follows the shared state.
 */
import { Route } from 'lucide-react'
import { lazy } from 'react'
import { t } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { PopoverButton } from '../../../kit/popups/popover-button'
import { readPortForwards, useRoutes } from '../../../model/machines/port-forwards'
import { viewScope } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'

const RoutePicker = lazy(async () => ({ default: (await import('./route-picker')).RoutePicker }))

/** Counts the ports of the shown machine that lead to this computer. There are none of this computer's own. */
export function RoutesButton() {
  const isRemote = useShell(state => state.activeConnectionId !== null)
  const scope = useShell(viewScope)
  // A new scope gives a new key, so React mounts the button afresh and drops the state of the old
  // one.
  return isRemote && <Button key={scope} />
}

function Button() {
  const { t } = useTranslator()
  const routes = useRoutes()
  const count = routes.length

  return (
    <PopoverButton
      kind="menu"
      className={classNames('status-routes', {
        'is-active': count > 0,
        'is-error': routes.some(({ isForbidden }) => isForbidden),
      })}
      onOpen={readAgain}
      popover={place => <RoutePicker {...place} />}
    >
      <Route />
      <span>{t('app.routes.button', { count })}</span>
      <b>{count}</b>
    </PopoverButton>
  )
}

async function readAgain(): Promise<void> {
  try {
    await readPortForwards()
  } catch (failure) {
    showErrorToast(t('app.errors.loadRoutes'), failure)
  }
}
