/*
 * Renders the icon button that opens the settings dialog, calling openSettings without naming a
 * tab or a setting, and bears a data-guide attribute that marks it in the page.
 */
import { Settings } from 'lucide-react'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { openSettings } from './settings-store'

export function SettingsButton() {
  const { t } = useTranslator()

  return (
    <IconButton
      title={t('common.labels.settings')}
      label={t('app.sidebar.openSettings')}
      data-guide="settings"
      onClick={() => openSettings()}
    >
      <Settings />
    </IconButton>
  )
}
