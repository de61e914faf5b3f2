import { request } from './channel'

/** Of reviews and prompts that no agent has got yet, each as text under an id of its own. */
export const reviewChannels = {
  /** What this window had kept before its page was loaded anew, and what closed windows have left. */
  takeUnsentRecords: request<() => string[]>('unsent-records:take'),
  /** Has ended when the record is on the disk. */
  keepUnsentRecord: request<(id: string, record: string) => void>('unsent-records:keep'),
  forgetUnsentRecord: request<(id: string) => void>('unsent-records:forget'),
}
