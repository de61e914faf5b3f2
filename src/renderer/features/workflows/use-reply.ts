import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { shownErrorMessage } from '../../../domain/error-message'

interface Read<Reply> {
  /** Of the last reading that went well. */
  reply: Reply | null
  error: string | null
}

/**
 * Reads at first and whenever the key changes, but not while it is false. An answer that a newer question has overtaken
 * is dropped. The second value takes over what another request has told of the same thing.
 */
export function useReply<Reply>(
  key: string | number | false,
  read: () => Promise<Reply>,
): [Read<Reply>, (reply: Reply) => void] {
  const [state, setState] = useState<Read<Reply>>({ reply: null, error: null })
  const newest = useRef(0)
  const readNow = useEffectEvent(async () => {
    const reading = ++newest.current
    const show = (change: Partial<Read<Reply>>) => {
      if (reading === newest.current) setState(shown => ({ ...shown, ...change }))
    }
    try {
      show({ reply: await read(), error: null })
    } catch (failure) {
      show({ error: shownErrorMessage(failure) })
    }
  })
  useEffect(() => {
    if (key !== false) void readNow()
    return () => {
      newest.current++
    }
  }, [key])

  const adopt = (reply: Reply) => {
    newest.current++
    setState({ reply, error: null })
  }
  return [state, adopt]
}
