import { CircleAlert, LoaderCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import {
  type BrowserLoadError,
  describeBrowserLoadError,
} from '../../../../domain/browser/browser-load-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import { AskAgent } from '../agent/ask-agent'
import type { TabPage } from './tab-page'

interface LoadErrorPageProps {
  page: TabPage
  url: string
  error: BrowserLoadError
  /** Of the agent that can be asked. */
  agentPaneId: string | null
}

/** Stands where the page would be, and says what to do. */
export function LoadErrorPage({ page, url, error, agentPaneId }: LoadErrorPageProps) {
  const { t } = useTranslator()
  const isRetrying = useStore(page.status, status => status.isRetrying)
  const [retries, setRetries] = useState(0)
  const { kind, technicalCode } = describeBrowserLoadError(error.description)

  // The page had the keyboard, and so had the button while it was there.
  useEffect(() => {
    if (!isRetrying) page.passKeyboardOn()
  }, [page, isRetrying])

  const retry = () => {
    setRetries(retries + 1)
    page.reload()
  }

  return (
    <div className="browser-load-error" role="alert">
      <CircleAlert />
      <small>{t('browser.productName')}</small>
      <h2>{t(`browser.loadError.reasons.${kind}`)}</h2>
      <p>{t(`browser.loadError.guidance.${kind}`)}</p>
      <code lang="en">{url}</code>
      <footer>
        {isRetrying ? (
          <span className="browser-retrying" role="status">
            <LoaderCircle className="spinner" />
            {t('browser.loadError.tryingAgain')}
          </span>
        ) : (
          <button type="button" className="primary-button" onClick={retry}>
            {t('browser.loadError.tryAgain')}
          </button>
        )}
        {/* After another try, there may be something else to ask. */}
        <AskAgent key={retries} error={error} url={url} agentPaneId={agentPaneId} isDisabled={isRetrying} />
      </footer>
      <small>
        {technicalCode} · {error.code}
      </small>
    </div>
  )
}
