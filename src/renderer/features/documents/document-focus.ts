import type { SourceLocation } from '../../../domain/documents/source-location'
import { featureStore } from '../../model/state/feature-store'
import { shell, useShell } from '../../model/state/shell-store'
import { activeDocumentPath, type DocumentAddress } from './documents-store'

export interface FocusRequest extends DocumentAddress {
  location?: SourceLocation
}

/** The newest wish for the keyboard. It waits for its view, which may still be loading. */
const focus = featureStore<{ request: FocusRequest | null }>(() => ({ request: null }))

export function requestFocus(request: FocusRequest): void {
  focus.setState({ request })
}

export function settleFocusRequest(): void {
  focus.setState({ request: null })
}

/** A view loses the keyboard while it is hidden, as when the line is down. It gets it back unless another has it. */
export function takeFreeFocus(address: DocumentAddress): void {
  const isFree = document.activeElement === document.body && focus.getState().request === null
  if (isFree && activeDocumentPath(shell.getState()) === address.path) requestFocus(address)
}

/** None once the user has turned to another view. */
export function useFocusRequest({ scope, path }: DocumentAddress): FocusRequest | null {
  const isInFront = useShell(state => activeDocumentPath(state) === path)
  return focus.use(({ request }) =>
    isInFront && request?.scope === scope && request.path === path ? request : null,
  )
}
