import { decimalText } from '../localization/decimal-text'
import { sizeUnit } from '../localization/size-unit'

const KB = 1024
const MB = 1024 * KB
const GB = 1024 * MB

export function formatTransferSize(bytes: number, locale: string): string {
  const write = (amount: string, unit: string) => `${amount} ${sizeUnit(unit, locale)}`
  if (bytes < KB) return write(`${bytes}`, 'B')
  if (bytes < MB) return write(decimalText(bytes / KB, bytes < 10 * KB ? 1 : 0, locale), 'KB')
  if (bytes < GB) return write(decimalText(bytes / MB, bytes < 10 * MB ? 1 : 0, locale), 'MB')
  return write(decimalText(bytes / GB, 1, locale), 'GB')
}
