/*
 * Draws the settings dialog: tabs on top, the rows of the chosen tab as children, and an error
 * line with Cancel and Save. The target decides what is shown, and choosing a tab sets a new
 * target through openSettings. Edits live in settingsStore rather than here, so they outlast a
 * change of tab. While mounted, the dialog also watches the connected service, so that settings
 * held for another one are dropped.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import type { SettingsTarget } from '../../../domain/settings/settings-index'
import { SETTINGS_TABS } from '../../../domain/settings/settings-pages'
import { Dialog } from '../../kit/dialogs/dialog'
import { DialogTabs } from '../../kit/dialogs/dialog-tabs'
import { ModalError } from '../../kit/dialogs/modal-error'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import { followConnectedService } from './edit-service-settings'
import { highlightSetting } from './highlight-setting'
import { saveSettings } from './save-settings'
import { closeSettings, hasUnsavedEdits, openSettings, settingsStore } from './settings-store'
import './settings-dialog.css'

/** The frame around the rows of the target's tab. Their edits count from Save on; their buttons act at once. */
export function SettingsDialog({ target, children }: { target: SettingsTarget; children: ReactNode }) {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const error = settingsStore.use(({ error }) => error)
  // With unsaved edits a press outside no longer closes the dialog, so they cannot be lost by a
  // stray click.
  const isEdited = settingsStore.use(hasUnsavedEdits)
  const content = useRef<HTMLDivElement>(null)

  // The function returns its unsubscriber, which React calls on unmounting. The empty list keeps a
  // single subscription for the life of the dialog.
  useEffect(followConnectedService, [])
  // Depends on the target object, not on its id, so a new target for the same setting points the
  // row out again. The returned stop function ends the earlier highlight first. The ref is set by
  // then, as effects run after the elements are in place.
  useEffect(
    () => (target.settingId ? highlightSetting(content.current!, target.settingId) : undefined),
    [target],
  )

  // The content is keyed by tab, so changing tabs builds a fresh element, and neither scroll
  // position nor local state of the rows carries over.
  return (
    <Dialog
      title={t('settings.title')}
      explanation={t(isConnected ? 'settings.description.connected' : 'settings.description.disconnected')}
      onSubmit={saveSettings}
      onClose={closeSettings}
      closesOnOutsidePress={!isEdited}
      footer={
        <>
          <button type="button" className="button" onClick={closeSettings}>
            {t('common.actions.cancel')}
          </button>
          <button type="submit" className="primary-button">
            {t('common.actions.save')}
          </button>
        </>
      }
    >
      <DialogTabs
        label={t('settings.sectionsLabel')}
        tabs={SETTINGS_TABS.map(tab => ({ tab, name: t(`settings.tabs.${tab}`) }))}
        shown={target.tab}
        onShow={tab => openSettings({ tab, settingId: null })}
      />
      <div
        key={target.tab}
        ref={content}
        className="settings-content"
        role="tabpanel"
        aria-label={t(`settings.tabs.${target.tab}`)}
      >
        {children}
      </div>
      <ModalError text={error} />
    </Dialog>
  )
}
