import { createRoot } from 'react-dom/client'
import { AppEntry } from './startup/app-entry'
import { loadMainWindow } from './startup/lift-launch-screen'
import { startPage } from './startup/start-page'

void startPage()
const root = createRoot(document.getElementById('root')!)
root.render(<AppEntry />)
// A lazy component would take 300 ms longer: so long does React hold back what replaces a fallback.
// An `await` would never end: the window imports from the file that this module is built into.
void loadMainWindow().then(({ MainWindow }) =>
  root.render(
    <AppEntry>
      <MainWindow />
    </AppEntry>,
  ),
)
