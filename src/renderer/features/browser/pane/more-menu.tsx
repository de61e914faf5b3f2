import { Check } from 'lucide-react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import { FoldedButtons } from '../../../kit/popups/folded-buttons'
import { openTarget } from '../../../model/targets/open-target'
import { showErrorToast } from '../../../model/toasts/show-toast'
import type { TabPage } from './tab-page'
import { ToolbarMenu } from './toolbar-menu'

interface MoreMenuProps {
  page: TabPage
  menuButton: HTMLElement
  onClose: () => void
}

export function MoreMenu({ page, menuButton, onClose }: MoreMenuProps) {
  const { t } = useTranslator()
  const areToolsOpen = useStore(page.status, status => status.areToolsOpen)
  const openOutside = () =>
    page.openOutside().catch(failure => showErrorToast(t('app.errors.openLinkInBrowser'), failure))
  const choose = (act: () => Promise<unknown>) => () => {
    onClose()
    act().catch(page.tellFailure)
  }

  return (
    <ToolbarMenu
      label={t('browser.toolbar.moreActions')}
      anchor={menuButton.getBoundingClientRect()}
      onClose={onClose}
    >
      <FoldedButtons menuButton={menuButton} onClose={onClose} />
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
    </ToolbarMenu>
  )
}
