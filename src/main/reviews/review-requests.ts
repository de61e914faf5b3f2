/*
 * Checks the arguments of requests about unsent records and prompt turns and passes them on to the
 * two objects given here. The window is taken from the caller, not from the arguments, so a page
 * can't name another one as holder.
 */
import { type reviewChannels, reviewPushes } from '../../domain/channels/review-channels'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireId, requireString } from '../hub/validators'
import { pushToWindows } from '../windows/push-to-windows'
import type { PromptTurns } from './prompt-turns'
import type { UnsentRecords } from './unsent-records'

export function reviewRequests(
  records: UnsentRecords,
  turns: PromptTurns,
): RequestHandlers<typeof reviewChannels> {
  return {
    // Anything but an array counts as no known records, which gives the window more, not fewer.
    takeUnsentRecords: ({ window }, machineId, knownIds) =>
      records.take(requireString(machineId, 'Machine'), Array.isArray(knownIds) ? knownIds : [], window),
    listUnsentTitles: (_from, machineId) => records.titles(requireString(machineId, 'Machine')),
    keepUnsentRecord: ({ window }, id, record) =>
      records.keep(requireId(id, 'record'), requireString(record, 'Record'), window),
    forgetUnsentRecord: (_from, id) => records.forget(requireId(id, 'record')),
    takePromptTurn: ({ window }, machineId, paneId) =>
      turns.take(requireString(machineId, 'Machine'), requireId(paneId, 'paneId'), window),
    endPromptTurn: ({ window }, machineId, paneId) => {
      const hasEnded = turns.end(requireString(machineId, 'Machine'), requireId(paneId, 'paneId'), window)
      // Sent just when the caller really held the pane. The push doesn't say which pane became
      // free.
      if (hasEnded) pushToWindows(reviewPushes.onPromptTurnEnded, undefined)
    },
  }
}
