/*
 * Offers, on a page that failed to load, to send the connected agent a prompt about the failure.
 * The phase drives what is shown: idle leads to a question, Yes queues the prompt and ends in sent
 * or failed, and No leads back to idle. A failed attempt returns to the question, so sending again
 * takes another Yes.
 */
import { useState } from 'react'
import { type BrowserLoadError, loadErrorPrompt } from '../../../../domain/browser/browser-load-error'
import { useTranslator } from '../../../kit/localization/use-translator'
import { queuePromptForAgent } from '../../prompts/prompt-queue'

interface AskAgentProps {
  error: BrowserLoadError
  /** As the agent's machine knows it. */
  url: string
  /**
   * Null while no agent is connected, which disables both the first button and Yes.
   */
  agentPaneId: string | null
  isDisabled: boolean
}

/** Lets the page's agent find out why the page has not come. */
export function AskAgent({ error, url, agentPaneId, isDisabled }: AskAgentProps) {
  const { t } = useTranslator()
  const [phase, setPhase] = useState<'idle' | 'confirming' | 'sent' | 'failed'>('idle')
  const ask = () => {
    try {
      // The pane id can be asserted because Yes is disabled while it is null, even if the agent
      // leaves after the question appeared. An exception thrown while queueing leads to the failed
      // phase.
      queuePromptForAgent(agentPaneId!, loadErrorPrompt(url, error))
      setPhase('sent')
    } catch {
      setPhase('failed')
    }
  }

  switch (phase) {
    case 'idle':
      return (
        <button
          type="button"
          className="button"
          title={t(`browser.loadError.${agentPaneId === null ? 'noAgentTitle' : 'askAgentTitle'}`)}
          disabled={isDisabled || agentPaneId === null}
          onClick={() => setPhase('confirming')}
        >
          {t('browser.loadError.askAgent')}
        </button>
      )
    case 'confirming':
      return (
        <fieldset className="browser-ask-agent" aria-label={t('browser.loadError.confirmLabel')}>
          <span>{t('browser.loadError.confirmQuestion')}</span>
          <button type="button" className="button" disabled={agentPaneId === null} onClick={ask}>
            {t('browser.loadError.yes')}
          </button>
          <button type="button" className="button" onClick={() => setPhase('idle')}>
            {t('browser.loadError.no')}
          </button>
        </fieldset>
      )
    // Final for this mounted instance: no control leads out of it.
    case 'sent':
      return <span role="status">{t('browser.loadError.sent')}</span>
    case 'failed':
      return (
        <button type="button" className="button" onClick={() => setPhase('confirming')}>
          {t('browser.loadError.sendFailed')}
        </button>
      )
  }
}
