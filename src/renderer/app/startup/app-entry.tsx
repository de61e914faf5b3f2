import { lazy, Suspense } from 'react'
import { useShell } from '../state/shell-store'
import { LaunchScreen } from './launch-screen'
import { loadMainWindow } from './lift-launch-screen'

const MainWindow = lazy(async () => ({ default: (await loadMainWindow()).MainWindow }))

/** The launch screen at once, and the window below it as soon as it is there. */
export function AppEntry() {
  const launchPhase = useShell(state => state.launchPhase)

  return (
    <>
      <Suspense>
        <MainWindow />
      </Suspense>
      {launchPhase !== 'hidden' && <LaunchScreen isLeaving={launchPhase === 'leaving'} />}
    </>
  )
}
