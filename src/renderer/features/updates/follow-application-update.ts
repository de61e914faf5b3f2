import type { ApplicationUpdateState } from '../../../domain/updates/application-update'
import { featureStore } from '../../model/state/feature-store'

export const applicationUpdate = featureStore<{ update: ApplicationUpdateState | null }>(() => ({
  update: null,
}))

/** An update may be under way already when the window opens. */
export function followApplicationUpdate(): void {
  const show = (update: ApplicationUpdateState | null) => applicationUpdate.setState({ update })
  quilfen.onApplicationUpdateState(show)
  quilfen.getApplicationUpdateState().then(show, () => {})
}
