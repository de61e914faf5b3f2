import { useEffect, useMemo, useState } from 'react'
import { hasMoreLines } from '../../../../domain/previews/markdown-parts'
import { useTranslator } from '../../../kit/localization/use-translator'
import type { MarkdownProps } from '../../../kit/markdown/formatted-markdown'
import { Markdown } from '../../../kit/markdown/markdown'
import { patience } from '../patience'
import TrialWorker from './trial-worker?worker'

const LONGEST_UNTRIED = 10_000
/** Quotes and lists cost more for each one that is there, and the most when they stand in one another. */
const MOST_UNTRIED_MARKS = 600
/** Nobody waits longer for a document. */
const LONGEST_READING_MS = 1500
/** It takes seconds to lay out more. */
const LONGEST_UNREAD = 1_000_000
const MOST_UNREAD_LINES = 50_000

/**
 * The time to read a text can grow with the square of its length, and more, and the whole window would wait. So it is read
 * elsewhere first, and shown as it is written when that takes too long.
 */
export function TriedMarkdown(props: MarkdownProps) {
  const { text } = props
  const isShort = useMemo(
    () => text.length <= LONGEST_UNTRIED && countMarks(text) <= MOST_UNTRIED_MARKS,
    [text],
  )
  const [trial, setTrial] = useState<{ text: string; isReadable: boolean }>()

  useEffect(() => {
    if (isShort) return
    let isWanted = true
    const worker = new TrialWorker()
    void canBeRead(text, worker).then(isReadable => {
      worker.terminate()
      if (isWanted) setTrial({ text, isReadable })
    })
    return () => {
      isWanted = false
      worker.terminate()
    }
  }, [isShort, text])

  if (isShort) return <Markdown {...props} />
  if (trial?.text !== text) return null
  return trial.isReadable ? <Markdown {...props} /> : <Unread text={text} />
}

/** Of what may begin a quote or an entry of a list. */
function countMarks(text: string): number {
  return text.match(/>|[*+\-.)]\s/g)?.length ?? 0
}

function Unread({ text }: { text: string }) {
  const { t } = useTranslator()
  return text.length > LONGEST_UNREAD || hasMoreLines(text, MOST_UNREAD_LINES) ? (
    <p className="empty-note">{t('files.markdown.tooLong')}</p>
  ) : (
    <pre className="markdown-unread">{text}</pre>
  )
}

async function canBeRead(text: string, worker: Worker): Promise<boolean> {
  const answers = () =>
    new Promise<boolean>(resolve => {
      worker.onmessage = () => resolve(true)
      worker.onerror = () => resolve(false)
    })
  if (!(await answers())) return false
  worker.postMessage(text)
  const reading = new AbortController()
  const isRead = await Promise.race([answers(), patience(LONGEST_READING_MS, reading.signal)])
  reading.abort()
  return isRead
}
