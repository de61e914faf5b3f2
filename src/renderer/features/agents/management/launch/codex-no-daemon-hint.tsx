/*
 * Checks, after a pause in typing, whether the Codex behind the command supports the option, and
 * then offers a button that passes the extended command to onAdd. It saves nothing itself.
 */
import { useEffect, useState } from 'react'
import { codexNoDaemonStatus, withCodexNoDaemon } from '../../../../../domain/agents/codex-daemon'
import { TranslatedText } from '../../../../kit/localization/translated-text'
import { useTranslator } from '../../../../kit/localization/use-translator'

const CODEX_NO_DAEMON_CHECK_DELAY_MS = 400

interface CodexNoDaemonHintProps {
  command: string
  isDisabled: boolean
  onAdd: (command: string) => void
}

/** Offers the option that Codex needs for all of our features, where the machine's Codex knows it. */
export function CodexNoDaemonHint({ command, isDisabled, onAdd }: CodexNoDaemonHintProps) {
  const { t } = useTranslator()
  // Holds the command that passed the check, not a flag. After an edit it no longer equals the
  // current command, so the hint disappears at once.
  const [supported, setSupported] = useState<string>()
  const isMissing = codexNoDaemonStatus(command) === 'missing'

  useEffect(() => {
    if (!isMissing) return
    let isCurrent = true
    const timer = setTimeout(async () => {
      // A check that fails counts as no support, and the hint stays away.
      const isSupported = await quilfen.codexSupportsNoDaemon(command).catch(() => false)
      if (isCurrent && isSupported) setSupported(command)
    }, CODEX_NO_DAEMON_CHECK_DELAY_MS)
    return () => {
      // Clearing the timer stops a check that has not begun, while the flag drops the answer of
      // one already under way.
      isCurrent = false
      clearTimeout(timer)
    }
  }, [command, isMissing])

  if (!isMissing || supported !== command) return null
  return (
    <div className="codex-no-daemon-hint">
      <p>
        <TranslatedText i18nKey="agents.management.resume.daemonHint" components={{ code: <code /> }} />
      </p>
      <button
        type="button"
        className="button"
        disabled={isDisabled}
        onClick={() => onAdd(withCodexNoDaemon(command))}
      >
        {t('agents.management.resume.addNoDaemon')}
      </button>
    </div>
  )
}
