import { Check } from 'lucide-react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import { openTarget } from '../../../model/targets/open-target'
import { showErrorToast } from '../../../model/toasts/show-toast'
import type { TabPage } from './tab-page'

interface MoreMenuRowsProps {
  page: TabPage
  onClose: () => void
}

export function MoreMenuRows({ page, onClose }: MoreMenuRowsProps) {
  const { t } = useTranslator()
  const areToolsOpen = useStore(page.status, status => status.areToolsOpen)
  const openOutside = () =>
    page.openOutside().catch(failure => showErrorToast(t('app.errors.openLinkInBrowser'), failure))
  const choose = (act: () => Promise<unknown>) => () => {
    onClose()
    act().catch(page.tellFailure)
  }

  return (
    <>
      <button type="button" className="row" role="menuitem" onClick={choose(openOutside)}>
        {t('browser.menus.openInDefaultBrowser')}
      </button>
      <button
        type="button"
        className="row"
        role="menuitemcheckbox"
        aria-checked={areToolsOpen}
        onClick={choose(() => page.toggleTools())}
      >
        {t('browser.menus.developerTools')}
        {areToolsOpen && <Check className="browser-menu-check" />}
      </button>
      <hr />
      <button
        type="button"
        className="row"
        role="menuitem"
        onClick={choose(async () => openTarget({ settingsPage: 'settings.browser' }))}
      >
        {t('browser.menus.browserSettings')}
      </button>
    </>
  )
}
