/*
 * Turns the allowed font sizes and line heights into choices whose values stay numbers; the labels
 * are made at each call, so they follow the language active then.
 */
import { decimalText } from '../../../../domain/localization/decimal-text'
import { FONT_SIZE_OPTIONS, LINE_HEIGHT_OPTIONS } from '../../../../domain/preferences/preference-options'
import { activeLocale, t } from '../../../../locales/i18n'
import type { Choice } from '../rows/setting-fields'

export function fontSizeChoices(): Choice<number>[] {
  return FONT_SIZE_OPTIONS.map(value => ({ value, label: t('settings.units.pixels', { value }) }))
}

export function lineHeightChoices(): Choice<number>[] {
  return LINE_HEIGHT_OPTIONS.map(value => ({ value, label: decimalText(value, 1, activeLocale()) }))
}
