import type { ApplicationUpdateState, UpdateNotice, UpdateNoticeChange } from '../updates/application-update'
import { pushed, request } from './channel'

/** The application's own updates. */
export const updateChannels = {
  /** Null while none is in progress. */
  getApplicationUpdateState: request<() => ApplicationUpdateState | null>('application-update:get-state'),
  /** Tells the outcome in dialogs of its own, and answers when the user is done with them. */
  checkForApplicationUpdates: request<() => void>('application-update:check'),
  /** Puts a failure away. */
  dismissApplicationUpdate: request<() => void>('application-update:dismiss'),
  getApplicationUpdateNotice: request<() => UpdateNotice | null>('application-update:get-notice'),
  installNoticedApplicationUpdate: request<() => void>('application-update:install-noticed'),
  skipNoticedApplicationUpdate: request<() => void>('application-update:skip-noticed'),
  markApplicationUpdateNoticeSeen: request<() => void>('application-update:mark-notice-seen'),
}

export const updatePushes = {
  onApplicationUpdateState: pushed<ApplicationUpdateState | null>('application-update:state'),
  onApplicationUpdateNotice: pushed<UpdateNoticeChange>('application-update:notice'),
}
