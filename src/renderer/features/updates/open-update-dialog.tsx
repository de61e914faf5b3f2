/*
 * Shows the update dialog while the shared store holds an update, and loads its code only when
 * first needed.
 */
import { lazy, Suspense } from 'react'
import { applicationUpdate } from './follow-application-update'

const ApplicationUpdateModal = lazy(async () => ({
  default: (await import('./application-update-modal')).ApplicationUpdateModal,
}))

export function OpenUpdateDialog() {
  const update = applicationUpdate.use(state => state.update)
  return <Suspense>{update && <ApplicationUpdateModal update={update} />}</Suspense>
}
