import type { reviewChannels } from '../../domain/channels/review-channels'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireId, requireString } from '../hub/validators'
import type { UnsentRecords } from './unsent-records'

export function reviewRequests(records: UnsentRecords): RequestHandlers<typeof reviewChannels> {
  return {
    takeUnsentRecords: ({ window }) => records.take(window),
    keepUnsentRecord: ({ window }, id, record) =>
      records.keep(requireId(id, 'record'), requireString(record, 'Record'), window),
    forgetUnsentRecord: (_from, id) => records.forget(requireId(id, 'record')),
  }
}
