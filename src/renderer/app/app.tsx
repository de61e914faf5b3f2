import { createRoot } from 'react-dom/client'

const { language } = await quilfen.getAppPreferences()

createRoot(document.getElementById('app')!).render(
  <>
    <img src="/icon.svg" width={32} height={32} alt="" />
    <p>{language}</p>
  </>,
)
