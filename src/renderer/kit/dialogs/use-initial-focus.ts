import { type RefObject, useLayoutEffect, useRef } from 'react'

/** Gives the keyboard to a control that is not the first one of its dialog. */
export function useInitialFocus<Control extends HTMLElement>(): RefObject<Control | null> {
  const control = useRef<Control>(null)
  // An effect after painting could take the keyboard back from what the user has reached by then.
  useLayoutEffect(() => {
    control.current?.focus()
    // For a dialog that has to wait until it can open.
    control.current?.setAttribute('autofocus', '')
  }, [])
  return control
}
