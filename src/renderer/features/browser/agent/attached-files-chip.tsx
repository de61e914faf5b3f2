/*
 * Shows a chip for the files listed in the page's status, and nothing while that list is empty.
 * One file is shown by its name, several by their number, and the tooltip lists names and sizes
 * line by line.
 */
import { Paperclip } from 'lucide-react'
import { useStore } from 'zustand'
import { formatTransferSize } from '../../../../domain/files/transfer-size'
import { activeLocale } from '../../../../locales/i18n'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { TabPage } from '../pane/tab-page'

/** What the agent has just given to the page. */
export function AttachedFilesChip({ page }: { page: TabPage }) {
  const { t } = useTranslator()
  const files = useStore(page.status, status => status.attachedFiles)
  const [first, ...others] = files
  // Also narrows the type, so that the name can be read below. Three files give one first and two
  // others, but the count shown is 3.
  if (!first) return null
  const list = files
    .map(({ name, size }) => `${name} · ${formatTransferSize(size, activeLocale())}`)
    .join('\n')

  return (
    <span
      className="browser-attached-files"
      role="status"
      title={t('browser.toolbar.uploadedTitle', { files: list })}
    >
      <Paperclip />
      <span>
        {others.length === 0
          ? t('browser.toolbar.uploadedOne', { name: first.name })
          : t('browser.toolbar.uploadedCount', { count: files.length })}
      </span>
    </span>
  )
}
