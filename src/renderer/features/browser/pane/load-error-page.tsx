import { CircleAlert, LoaderCircle } from 'lucide-react'
import { useEffect } from 'react'
import { useStore } from 'zustand'
import { describeBrowserLoadError } from '../../../../domain/browser/browser-load-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { BrowserPage, LoadError } from './browser-page'

/** Stands where the page would be, and says what to do. */
export function LoadErrorPage({ page, error }: { page: BrowserPage; error: LoadError }) {
  const { t } = useTranslator()
  const isRetrying = useStore(page.status, status => status.isRetrying)
  const { kind, technicalCode } = describeBrowserLoadError(error.description)

  // The page had the keyboard, and so had the button while it was there.
  useEffect(() => {
    if (!isRetrying) page.takeKeyboard()
  }, [page, isRetrying])

  return (
    <div className="browser-load-error" role="alert">
      <CircleAlert />
      <small>{t('browser.productName')}</small>
      <h2>{t(`browser.loadError.reasons.${kind}`)}</h2>
      <p>{t(`browser.loadError.guidance.${kind}`)}</p>
      <code lang="en">{page.remoteForm(error.url)}</code>
      <footer>
        {isRetrying ? (
          <span className="browser-retrying" role="status">
            <LoaderCircle className="spinner" />
            {t('browser.loadError.tryingAgain')}
          </span>
        ) : (
          <button type="button" className="primary-button" onClick={() => page.reload()}>
            {t('browser.loadError.tryAgain')}
          </button>
        )}
      </footer>
      <small>
        {technicalCode} · {error.code}
      </small>
    </div>
  )
}
