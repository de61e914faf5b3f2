import type { ReactNode } from 'react'
import './end-text.css'

/** A text that loses its beginning where it does not fit. The end of a host says whose it is. */
export function EndText({ children }: { children: ReactNode }) {
  return (
    <span className="end-text">
      <bdi dir="ltr">{children}</bdi>
    </span>
  )
}
