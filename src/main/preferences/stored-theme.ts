import { isPlainRecord } from '../../domain/plain-record'
import type { AppPreferences } from '../../domain/preferences/app-preferences'
import { readIntactFile } from '../../infrastructure/store-file'

/** The theme alone. Chromium is started with it, before the code is loaded that knows the whole record. */
export function storedTheme(preferencesPath: string): AppPreferences['colorTheme'] {
  const record = readIntactFile(preferencesPath)
  const theme = isPlainRecord(record) ? record.colorTheme : undefined
  return theme === 'light' || theme === 'dark' ? theme : 'system'
}
