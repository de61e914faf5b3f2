import 'react'

declare module 'react' {
  /** Lets components set variables of style sheets. */
  interface CSSProperties {
    [variable: `--${string}`]: string | number
  }
}
