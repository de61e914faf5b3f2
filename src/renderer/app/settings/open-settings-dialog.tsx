/*
 * Shows the settings dialog while the settings store has a target, and loads the code of its
 * panels on first use.
 */
import { lazy, Suspense } from 'react'
import { settingsStore } from '../../features/settings/settings-store'

const SettingsWithPanels = lazy(async () => ({
  default: (await import('./settings-panels')).SettingsWithPanels,
}))

export function OpenSettingsDialog() {
  const target = settingsStore.use(({ target }) => target)
  if (!target) return null

  return (
    <Suspense>
      <SettingsWithPanels target={target} />
    </Suspense>
  )
}
