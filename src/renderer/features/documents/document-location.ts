import type { SourceLocation } from '../../../domain/documents/source-location'
import { featureStore } from '../../model/state/feature-store'
import type { DocumentAddress } from './documents-store'

interface LocationRequest extends DocumentAddress {
  location: SourceLocation
}

/** The newest wish for a place in a text. It waits for its editor, which may still be loading. */
const wanted = featureStore<{ request: LocationRequest | null }>(() => ({ request: null }))

export function requestLocation(request: LocationRequest | null): void {
  wanted.setState({ request })
}

export function useLocationRequest({ scope, path }: DocumentAddress): SourceLocation | null {
  return wanted.use(({ request }) =>
    request?.scope === scope && request.path === path ? request.location : null,
  )
}
