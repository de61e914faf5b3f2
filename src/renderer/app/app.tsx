import { createRoot } from 'react-dom/client'
import { startWindowLocalization } from '../kit/localization/start-window-localization'
import { AppEntry } from './startup/app-entry'
import { loadMainWindow } from './startup/lift-launch-screen'
import { startPage } from './startup/start-page'

// An `await` out here would never end: the window imports from the file that this module is built into.
void startWindowLocalization(quilfen).then(() => {
  void startPage()
  const root = createRoot(document.getElementById('root')!)
  root.render(<AppEntry />)
  // A lazy component would take 300 ms longer: so long does React hold back what replaces a fallback.
  void loadMainWindow().then(({ MainWindow }) =>
    root.render(
      <AppEntry>
        <MainWindow />
      </AppEntry>,
    ),
  )
})
