/*
 * Lays out the language, theme, scale and font controls of the appearance tab. Each option list is
 * built anew while rendering, so its labels follow the active language, and is then paired with
 * the value and change handler from usePreference. Nothing is kept here between renders.
 */
import {
  APP_SCALE_OPTIONS,
  MONO_FONT_OPTIONS,
  UI_FONT_OPTIONS,
} from '../../../../domain/preferences/preference-options'
import { AVAILABLE_LANGUAGES } from '../../../../locales/i18n'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { usePreference } from '../edit-preferences'
import { ChoiceField, SettingsLine, SliderField } from '../rows/setting-fields'
import { fontSizeChoices, lineHeightChoices } from './font-choices'

export function AppearanceSettings() {
  const { t } = useTranslator()
  // A language is labelled with its own native name and not through t, so that it can be found
  // whatever language is active.
  const languages = AVAILABLE_LANGUAGES.map(({ code, nativeName }) => ({ value: code, label: nativeName }))
  // The const assertion keeps the three values as literal types, so the key built from them stays
  // a known one: 'dark' reads settings.appearance.colorThemes.dark.
  const themes = (['system', 'light', 'dark'] as const).map(value => ({
    value,
    label: t(`settings.appearance.colorThemes.${value}`),
  }))
  const scales = APP_SCALE_OPTIONS.map(value => ({ value, label: percentText(value) }))
  // One list serves both the interface and the editor size, so a change to the options reaches
  // both fields.
  const sizes = fontSizeChoices()

  return (
    <>
      <SettingsLine>
        <ChoiceField id="appearance.language" options={languages} {...usePreference('language')} />
        <ChoiceField id="appearance.color-theme" options={themes} {...usePreference('colorTheme')} />
      </SettingsLine>
      <SliderField id="appearance.app-scale" options={scales} {...usePreference('appScale')} />
      <SettingsLine>
        <ChoiceField
          id="appearance.interface-font"
          options={UI_FONT_OPTIONS}
          {...usePreference('uiFontFamily')}
        />
        <ChoiceField id="appearance.interface-size" options={sizes} {...usePreference('uiFontSize')} />
      </SettingsLine>
      <SettingsLine>
        <ChoiceField
          id="appearance.editor-font"
          options={MONO_FONT_OPTIONS}
          {...usePreference('editorFontFamily')}
        />
        <ChoiceField id="appearance.editor-size" options={sizes} {...usePreference('editorFontSize')} />
        <ChoiceField
          id="appearance.editor-line-height"
          options={lineHeightChoices()}
          {...usePreference('editorLineHeight')}
        />
      </SettingsLine>
    </>
  )
}
