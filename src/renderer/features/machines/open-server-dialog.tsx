/*
 * Shows the server dialog while its popup slot holds an opening, and loads the dialog's code only
 * at the first one.
 */
import { lazy, Suspense } from 'react'
import { serverDialog } from './server-actions'

const ServerDialog = lazy(async () => ({
  default: (await import('./server-dialog/server-dialog')).ServerDialog,
}))

export function OpenServerDialog() {
  const opening = serverDialog.use()
  if (!opening) return null

  // The key gives each edited server its own form state.
  return (
    <Suspense>
      <ServerDialog
        key={opening.edited?.profile.connectionId}
        edited={opening.edited}
        onClose={() => serverDialog.closeFor(opening)}
      />
    </Suspense>
  )
}
