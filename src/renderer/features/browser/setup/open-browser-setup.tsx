import { lazy, Suspense } from 'react'
import { browserSetup } from './browser-setup'

const BrowserSetupDialog = lazy(async () => ({
  default: (await import('./browser-setup-dialog')).BrowserSetupDialog,
}))

export function OpenBrowserSetup() {
  const initial = browserSetup.use()
  if (!initial) return null
  return (
    <Suspense>
      <BrowserSetupDialog initial={initial} />
    </Suspense>
  )
}
