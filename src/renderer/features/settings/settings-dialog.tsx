import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import type { SettingsTarget } from '../../../domain/settings/settings-index'
import { SETTINGS_TABS, type SettingsTab } from '../../../domain/settings/settings-pages'
import { Dialog } from '../../kit/dialogs/dialog'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { useTranslator } from '../../kit/localization/use-translator'
import { classNames } from '../../kit/look/class-names'
import { useShell } from '../../model/state/shell-store'
import { followConnectedService } from './edit-service-settings'
import { highlightSetting } from './highlight-setting'
import { saveSettings } from './save-settings'
import { closeSettings, openSettings, settingsStore } from './settings-store'
import './settings-dialog.css'

/** The frame around the rows of the target's tab. Their edits count from Save on; their buttons act at once. */
export function SettingsDialog({ target, children }: { target: SettingsTarget; children: ReactNode }) {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const error = settingsStore.use(({ error }) => error)
  const content = useRef<HTMLDivElement>(null)

  useEffect(followConnectedService, [])
  useEffect(
    () => (target.settingId ? highlightSetting(content.current!, target.settingId) : undefined),
    [target],
  )

  return (
    <Dialog
      title={t('settings.title')}
      explanation={t(isConnected ? 'settings.description.connected' : 'settings.description.disconnected')}
      onSubmit={saveSettings}
      onClose={closeSettings}
      closesOnOutsidePress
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
      <TabList shown={target.tab} />
      <div
        key={target.tab}
        ref={content}
        className="settings-content"
        role="tabpanel"
        aria-label={t(`settings.tabs.${target.tab}`)}
      >
        {children}
      </div>
      {error && (
        <p className="modal-error" role="alert">
          {error}
        </p>
      )}
    </Dialog>
  )
}

function TabList({ shown }: { shown: SettingsTab }) {
  const { t } = useTranslator()
  const shownButton = useInitialFocus<HTMLButtonElement>()
  const show = (tab: SettingsTab) => openSettings({ tab, settingId: null })
  const followKeys = (press: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[press.key]
    if (!step) return
    press.preventDefault()
    const index = (SETTINGS_TABS.indexOf(shown) + step + SETTINGS_TABS.length) % SETTINGS_TABS.length
    show(SETTINGS_TABS[index]!)
    press.currentTarget.querySelectorAll('button')[index]!.focus()
  }

  return (
    <div
      className="settings-tabs"
      role="tablist"
      aria-label={t('settings.sectionsLabel')}
      aria-orientation="vertical"
      onKeyDown={followKeys}
    >
      {SETTINGS_TABS.map(tab => (
        <button
          key={tab}
          ref={tab === shown ? shownButton : null}
          type="button"
          className={classNames('row', { 'is-active': tab === shown })}
          role="tab"
          aria-selected={tab === shown}
          tabIndex={tab === shown ? 0 : -1}
          onClick={() => show(tab)}
        >
          {t(`settings.tabs.${tab}`)}
        </button>
      ))}
    </div>
  )
}
