import type { UpdateNotice } from '../../../domain/updates/application-update'
import { featureStore } from '../../model/state/feature-store'
import { announceUpdate } from './announce'

/** A newer version of the application. It is the same for all machines. */
export const updateNotice = featureStore<{ notice: UpdateNotice | null }>(() => ({ notice: null }))

export function keepUpdateNotice(): void {
  quilfen.onApplicationUpdateNotice(({ notice, announce }) => {
    updateNotice.setState({ notice })
    if (notice && announce) void announceUpdate(notice)
  })
  quilfen.getApplicationUpdateNotice().then(
    notice => updateNotice.setState({ notice }),
    () => {},
  )
}
