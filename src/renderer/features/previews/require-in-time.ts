import { t } from '../../../locales/i18n'
import { patience } from '../../kit/timing/patience'

/** For what another process reads: one that has gone never answers. */
export async function requireInTime<Answer>(answer: Promise<Answer>, longestMs: number): Promise<Answer> {
  const waiting = new AbortController()
  try {
    const read = await Promise.race([answer, patience(longestMs, waiting.signal)])
    if (!read) throw new Error(t('files.pdf.tooSlow'))
    return read
  } finally {
    waiting.abort()
  }
}
