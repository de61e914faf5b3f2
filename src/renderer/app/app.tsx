import { createRoot } from 'react-dom/client'
import { AppEntry } from './startup/app-entry'
import { startPage } from './startup/start-page'
import './look/look.css'

void startPage()
createRoot(document.getElementById('root')!).render(<AppEntry />)
