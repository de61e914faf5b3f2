import { X } from 'lucide-react'
import { useStore } from 'zustand'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import type { TabPage } from './tab-page'

/** What has gone wrong last, below the page. */
export function PaneMessage({ page }: { page: TabPage }) {
  const { t } = useTranslator()
  const message = useStore(page.status, status => status.message)
  if (message === null) return null

  return (
    <div className="browser-message" role="alert">
      <span>{message}</span>
      <IconButton label={t('browser.review.dismissError')} onClick={() => page.dismissMessage()}>
        <X />
      </IconButton>
    </div>
  )
}
