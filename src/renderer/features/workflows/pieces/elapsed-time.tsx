/*
 * Renders an elapsed time and, while there is a start but no end, renders it again each second.
 */
import { useEffect, useState } from 'react'
import { useTranslator } from '../../../kit/localization/use-translator'
import { formatElapsed } from '../words/time-words'

/** How long something has taken. Without an end it goes on counting. */
export function ElapsedTime({ start, end }: { start: string | null; end: string | null }) {
  useTranslator()
  const [now, setNow] = useState(Date.now)
  const isCounting = start !== null && end === null

  useEffect(() => {
    if (!isCounting) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    // Stops the timer when the end arrives or the component goes; otherwise it would tick on.
    return () => clearInterval(timer)
  }, [isCounting])
  return <span>{formatElapsed(start, end, now)}</span>
}
