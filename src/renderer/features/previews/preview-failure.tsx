import type { ReactNode } from 'react'
import { useTranslator } from '../../kit/localization/use-translator'
import './preview-failure.css'

/** The way out when a file cannot be shown here. */
export interface DefaultAppOpener {
  onOpenDefaultApp: () => void
  openingDefaultApp: boolean
}

/** Says in place of a preview why there is none. */
export function PreviewFailure({
  onOpenDefaultApp,
  openingDefaultApp,
  children,
}: DefaultAppOpener & { children: ReactNode }) {
  const { t } = useTranslator()

  return (
    <div className="structured-data-failure" role="alert">
      <p>{children}</p>
      <button type="button" className="button" disabled={openingDefaultApp} onClick={onOpenDefaultApp}>
        {t('files.document.openDefaultApp')}
      </button>
    </div>
  )
}
