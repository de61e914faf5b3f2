import type { ReactNode } from 'react'
import { useLayoutEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { keepAboveDialogs } from './layers'
import './above-dialogs.css'

/** Lies over the whole window, and stays usable and audible whatever dialog is open. */
export function AboveDialogs({ children }: { children: ReactNode }) {
  const [layer] = useState(createLayer)
  useLayoutEffect(() => keepAboveDialogs(layer), [layer])
  return createPortal(children, layer)
}

function createLayer(): HTMLElement {
  const layer = Object.assign(document.createElement('div'), {
    className: 'window-layer above-dialogs',
    popover: 'manual',
  })
  // A button here leaves the keyboard in the field that the user is typing into.
  layer.addEventListener('mousedown', press => {
    if ((press.target as Element).closest('button, summary')) press.preventDefault()
  })
  return layer
}
