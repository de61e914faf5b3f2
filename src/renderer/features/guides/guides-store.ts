import { featureStore } from '../../model/state/feature-store'

interface GuidesState {
  /** The tour that runs. While a more urgent question is open, it is not shown, and then begins anew. */
  activeGuide: 'product' | 'browser' | null
  /** The browser tour waits for the first page. */
  browserGuidePending: boolean
  /** The step that is shown. */
  stepId: string | null
}

export const guides = featureStore<GuidesState>(() => ({
  activeGuide: null,
  browserGuidePending: false,
  stepId: null,
}))
