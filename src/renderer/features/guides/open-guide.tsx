import { lazy, Suspense } from 'react'
import { useFirstRunQuestion } from '../first-run/first-run-question'
import { serviceUpdateConsent, serviceUpdateInProgress } from '../machines/connection-dialogs'
import { applicationUpdate } from '../updates/follow-application-update'
import { guides } from './guides-store'

const RunningGuide = lazy(async () => ({ default: (await import('./running-guide')).RunningGuide }))

/** The tour that runs. It makes way for each question of a first start and for every update, and then begins anew. */
export function OpenGuide() {
  const guide = guides.use(({ activeGuide }) => activeGuide)
  const question = useFirstRunQuestion()
  const isUpdating = [
    serviceUpdateConsent.use(),
    serviceUpdateInProgress.use(),
    applicationUpdate.use(({ update }) => update),
  ].some(Boolean)
  if (!guide || question || isUpdating) return null

  return (
    <Suspense>
      <RunningGuide key={guide} guide={guide} />
    </Suspense>
  )
}
