import { createRoot } from 'react-dom/client'
import { MainWindow } from './main-window'
import { startPage } from './startup/start-page'
import './look/look.css'

void startPage()
createRoot(document.getElementById('root')!).render(<MainWindow />)
