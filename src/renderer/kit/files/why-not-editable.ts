/*
 * Puts into the user's language why a file cannot be edited.
 */
import type { FileContent } from '../../../domain/files/file-records'
import { NOT_EDITABLE } from '../../../domain/files/not-editable'
import { t } from '../../../locales/i18n'

/** Empty for a file that can be edited. */
export function whyNotEditable({ editableReason }: FileContent): string {
  const reasons = Object.keys(NOT_EDITABLE) as (keyof typeof NOT_EDITABLE)[]
  // The reason is matched by value, and its key names the translation. An unknown reason is
  // returned unchanged.
  const known = reasons.find(reason => NOT_EDITABLE[reason] === editableReason)
  return known ? t(`files.document.notEditable.${known}`) : editableReason
}
