/*
 * Shows the quota indicator settings and a row that leads to the agent launch settings, which the
 * caller opens through onOpenAgentLaunch.
 */
import { useTranslator } from '../../../kit/localization/use-translator'
import { ButtonRow } from '../rows/setting-rows'
import { closeSettings } from '../settings-store'
import { QuotaIndicatorSettings } from './quota-indicator-settings'

/** The machine keeps the commands of its agents, and they are edited elsewhere. */
export function CustomizationSettings({ onOpenAgentLaunch }: { onOpenAgentLaunch: () => void }) {
  const { t } = useTranslator()
  // Closes first, so that the two are not open together; unsaved edits are dropped with it.
  const openAgentLaunch = () => {
    closeSettings()
    onOpenAgentLaunch()
  }

  return (
    <>
      <QuotaIndicatorSettings />
      <ButtonRow
        id="customization.agents"
        description={t('settings.rows.customization.agents.description')}
        button={t('common.actions.open')}
        action={openAgentLaunch}
      />
    </>
  )
}
