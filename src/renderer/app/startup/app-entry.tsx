import type { ReactNode } from 'react'
import { useShell } from '../../model/state/shell-store'
import { LaunchScreen } from './launch-screen'

/** The launch screen at once, and the window below it as soon as it is there. */
export function AppEntry({ children }: { children?: ReactNode }) {
  const launchPhase = useShell(state => state.launchPhase)

  return (
    <>
      {children}
      {launchPhase !== 'hidden' && <LaunchScreen isLeaving={launchPhase === 'leaving'} />}
    </>
  )
}
