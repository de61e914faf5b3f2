import { rail } from './rail-store'

const STEP_MS = 5 * 60 * 1000

/** Lets the page's time go on, in steps that are fine enough for what follows from it. */
export function keepTime(): () => void {
  const timer = setInterval(() => rail.setState({ now: Date.now() }), STEP_MS)
  return () => clearInterval(timer)
}
