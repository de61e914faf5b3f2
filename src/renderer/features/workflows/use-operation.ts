import { useState } from 'react'
import { shownErrorMessage } from '../../../domain/error-message'

/** What the user has asked for, one thing at a time. A failure is shown until the next one begins. */
export function useOperation<Name extends string>(earlierFailure: string | null = null) {
  const [state, setState] = useState<{ busy: Name | null; error: string | null }>({
    busy: null,
    error: earlierFailure,
  })
  const operate = async (name: Name, task: () => Promise<unknown>) => {
    setState({ busy: name, error: null })
    try {
      await task()
      setState({ busy: null, error: null })
    } catch (failure) {
      setState({ busy: null, error: shownErrorMessage(failure) })
    }
  }
  return { ...state, operate }
}
