import { Globe } from 'lucide-react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { MenuChoice } from '../../../kit/popups/choice-menu'
import { openNewBrowserTab } from './browser-setup'

/** An entry of the menu for new tabs. */
export function NewBrowserChoice() {
  const { t } = useTranslator()
  return (
    <MenuChoice
      icon={<Globe />}
      name={t('app.labels.browser')}
      description={t('app.toolbar.openHomepage')}
      onChoose={openNewBrowserTab}
    />
  )
}
