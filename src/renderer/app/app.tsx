import { createRoot } from 'react-dom/client'
import { AppEntry } from './startup/app-entry'
import { loadMainWindow } from './startup/lift-launch-screen'
import { startPage } from './startup/start-page'

void startPage()
const root = createRoot(document.getElementById('root')!)
root.render(<AppEntry />)
const { MainWindow } = await loadMainWindow()
// A lazy component would take 300 ms longer: so long does React hold back what replaces a fallback.
root.render(
  <AppEntry>
    <MainWindow />
  </AppEntry>,
)
