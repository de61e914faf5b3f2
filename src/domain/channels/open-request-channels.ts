import type { ExternalOpenRequest } from '../open-requests/external-open-request'
import { pushed, request } from './channel'

/** Only the first main window is handed requests. */
export const openRequestChannels = {
  /** The oldest one, which stays the oldest until it is completed. */
  nextExternalOpenRequest: request<() => ExternalOpenRequest | null>('external-open:next'),
  completeExternalOpenRequest: request<(id: string) => void>('external-open:complete'),
}

export const openRequestPushes = {
  /** Requests are waiting. */
  onExternalOpenAvailable: pushed('external-open:available'),
}
