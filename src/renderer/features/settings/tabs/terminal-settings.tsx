/*
 * Edits two kinds of settings side by side: shell, scrollback and session keeping belong to the
 * connected service, while fonts, cursor and scrolling are preferences of the app. The service's
 * settings must be read first, so the outer component shows a note or a retry button until
 * settingsStore holds them, and only then the rows. Changes to them go through
 * editServiceSettings, the others through usePreference.
 */
import { useEffect, useState } from 'react'
import { SCROLLBACK_LINES, type ServiceSettings } from '../../../../domain/machines/service-settings'
import { DEFAULT_APP_PREFERENCES } from '../../../../domain/preferences/app-preferences'
import {
  MONO_FONT_OPTIONS,
  TERMINAL_SCROLL_SPEED_OPTIONS,
} from '../../../../domain/preferences/preference-options'
import { activeLocale } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import { connectedServiceId } from '../../../model/state/selectors'
import { useShell } from '../../../model/state/shell-store'
import { usePreference } from '../edit-preferences'
import { editServiceSettings, readServiceSettings } from '../edit-service-settings'
import { ChoiceField, InputField, SettingsLine, SliderField } from '../rows/setting-fields'
import { SwitchRow } from '../rows/setting-rows'
import { settingsStore } from '../settings-store'
import { fontSizeChoices, lineHeightChoices } from './font-choices'

/** The default of earlier versions. */
const ORIGINAL_LINE_HEIGHT = 1.5

export function TerminalSettings() {
  const { t } = useTranslator()
  const serviceId = useShell(connectedServiceId)
  const service = settingsStore.use(({ service }) => service)
  /** The service that has not told its settings. */
  const [silentId, setSilentId] = useState<string | null>(null)
  // Comparing ids ties the failure to one service, so connecting to another starts a new read by
  // itself. With no service both can be null and this is true, which is why the checks below test
  // serviceId first.
  const isSilent = silentId === serviceId

  useEffect(() => {
    // Nothing is read without a service, once the settings are there, or after this service has
    // failed to tell them. The last test keeps a failure from being retried without end.
    if (!serviceId || service || isSilent) return undefined
    return readServiceSettings(serviceId, () => setSilentId(serviceId))
  }, [serviceId, service, isSilent])

  // The edits are spread after the settings, so an edited field wins: 5000 lines in the settings
  // and 8000 in the edits show as 8000.
  if (service) return <TerminalRows {...service.settings} {...service.edits} />
  if (!serviceId) return <p className="empty-note">{t('settings.terminal.connectToEdit')}</p>
  if (!isSilent) return <p className="empty-note appears-late">{t('settings.terminal.loading')}</p>
  // Clearing the id makes isSilent false, which brings back the loading note and runs the effect
  // again.
  return (
    <button type="button" className="button" onClick={() => setSilentId(null)}>
      {t('common.actions.retry')}
    </button>
  )
}

function TerminalRows({ shellPath, scrollbackLines, retainSessionsAfterLastDetach }: ServiceSettings) {
  const { t } = useTranslator()
  const { terminalLineHeight, terminalScrollSpeed } = DEFAULT_APP_PREFERENCES
  // Only the labels differ from the shared list, the values stay as they are. The default is
  // tested first, so a height that was both would be marked as the default.
  const lineHeights = lineHeightChoices().map(({ value, label }) => {
    if (value === terminalLineHeight)
      return { value, label: t('settings.terminal.defaultOption', { value: label }) }
    if (value === ORIGINAL_LINE_HEIGHT)
      return { value, label: t('settings.terminal.originalOption', { value: label }) }
    return { value, label }
  })
  const cursors = (['block', 'bar', 'underline'] as const).map(value => ({
    value,
    label: t(`settings.terminal.cursorStyles.${value}`),
  }))
  const speeds = TERMINAL_SCROLL_SPEED_OPTIONS.map(value => {
    // The number is written for the active locale, so 1.5 reads '1.5×' in English and '1,5×' in
    // German.
    const label = `${value.toLocaleString(activeLocale())}×`
    if (value !== terminalScrollSpeed) return { value, label }
    return { value, label: t('settings.terminal.defaultOption', { value: label }) }
  })

  // Clearing the scrollback field gives Number(''), which is 0. Showing 0 as an empty string keeps
  // the field blank while the user types anew, and lets required treat it as not filled in.
  return (
    <>
      <SettingsLine>
        <InputField
          id="terminal.default-shell"
          type="text"
          lang="en"
          required
          value={shellPath}
          onChange={({ target }) => editServiceSettings({ shellPath: target.value })}
        />
        <InputField
          id="terminal.scrollback"
          type="number"
          required
          min={SCROLLBACK_LINES.least}
          max={SCROLLBACK_LINES.most}
          value={scrollbackLines || ''}
          onChange={({ target }) => editServiceSettings({ scrollbackLines: Number(target.value) })}
        />
      </SettingsLine>
      <SettingsLine>
        <ChoiceField
          id="terminal.font"
          options={MONO_FONT_OPTIONS}
          {...usePreference('terminalFontFamily')}
        />
        <SliderField
          id="terminal.font-size"
          options={fontSizeChoices()}
          {...usePreference('terminalFontSize')}
        />
      </SettingsLine>
      <SettingsLine>
        <ChoiceField
          id="terminal.line-height"
          options={lineHeights}
          {...usePreference('terminalLineHeight')}
        />
        <ChoiceField id="terminal.cursor" options={cursors} {...usePreference('terminalCursorStyle')} />
        <ChoiceField id="terminal.scroll-speed" options={speeds} {...usePreference('terminalScrollSpeed')} />
      </SettingsLine>
      <SwitchRow
        id="terminal.retain-sessions"
        value={retainSessionsAfterLastDetach}
        onChange={retainSessionsAfterLastDetach => editServiceSettings({ retainSessionsAfterLastDetach })}
      />
    </>
  )
}
