/*
 * Turns the figures of a download into one localized line, leaving out the parts that have no
 * figures yet.
 */
import { sizeUnit } from '../../../domain/localization/size-unit'
import type { DownloadProgress } from '../../../domain/updates/application-update'
import { activeLocale, t } from '../../../locales/i18n'
import { percentText } from '../../kit/localization/percent-text'

export function formatUpdateProgress({
  percent,
  transferred,
  total,
  bytesPerSecond,
}: DownloadProgress & { percent: number }): string {
  const whole = Math.round(percent)
  // Without a total there is no amount to compare with, so the percent stands alone.
  if (total <= 0) return percentText(whole / 100)
  const progress = t('app.appUpdate.transferred', {
    percent: whole,
    transferred: sizeText(transferred),
    total: sizeText(total),
  })
  if (bytesPerSecond <= 0) return progress
  return `${progress} · ${t('app.appUpdate.rate', { rate: sizeText(bytesPerSecond) })}`
}

function sizeText(bytes: number): string {
  let [size, unit] = [bytes, 'B']
  // Ends at GB, so larger sizes stay in it, as in 2,048 GB.
  for (const larger of ['KB', 'MB', 'GB']) {
    if (size < 1024) break
    size /= 1024
    unit = larger
  }
  // One decimal only below 10 of a larger unit: 5.0 MB, but 12 MB and 900 B.
  const digits = unit === 'B' || size >= 10 ? 0 : 1
  const options = { minimumFractionDigits: digits, maximumFractionDigits: digits }
  return `${size.toLocaleString(activeLocale(), options)} ${sizeUnit(unit, activeLocale())}`
}
