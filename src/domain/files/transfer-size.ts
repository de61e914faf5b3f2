import { decimalText } from '../localization/decimal-text'

const KB = 1024
const MB = 1024 * KB
const GB = 1024 * MB

export function formatTransferSize(bytes: number, locale: string): string {
  if (bytes < KB) return `${bytes} B`
  if (bytes < MB) return `${decimalText(bytes / KB, bytes < 10 * KB ? 1 : 0, locale)} KB`
  if (bytes < GB) return `${decimalText(bytes / MB, bytes < 10 * MB ? 1 : 0, locale)} MB`
  return `${decimalText(bytes / GB, 1, locale)} GB`
}
