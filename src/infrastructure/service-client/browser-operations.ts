/*
 * Turns calls about the browser into requests on one service connection. Sessions and profiles
 * travel as JSON text beside the expected revision, and the sign-ins of a profile travel in
 * pieces. Both transfers send one request at a time and move an offset on by the length of each
 * piece, so the pieces stay in order without any state outside the call.
 */
import {
  LARGEST_SIGN_INS_BYTES,
  PROFILE_LEASE_MODES,
  type ProfileLeaseMode,
} from '../../domain/browser/profile-lease'
import type { BrowserAutomationOperation } from '../../domain/browser-automation/automation-relay'
import { FILE_CHUNK_BYTES } from './piece-size'
import type { ServiceConnection } from './service-connection'

/** Records that all clients share are saved against the revision that the caller last saw. */
export function browserOperations(service: ServiceConnection) {
  return {
    /** Opens the address beside an agent's pane. The windows learn it by "browserReviewRequested". */
    openAgentBrowser: (workspaceId: string, sessionTabId: string, paneId: string, url: string) =>
      service.perform({
        openBrowserReviewInUi: { workspaceId, sessionTabId, paneId, url, openNew: false },
      }),
    async browserAutomation(operation: BrowserAutomationOperation): Promise<string> {
      // A reply without a document becomes an empty JSON object, so the caller can parse the text
      // in either case.
      return (await service.request({ browserAutomation: operation })).browserAutomationJson ?? '{}'
    },

    focusBrowserSession: (browserId: string) => service.perform({ focusBrowserSession: { browserId } }),
    saveBrowserSession: (record: object, expectedRevision: number) =>
      service.change(
        { saveBrowserSession: { recordJson: JSON.stringify(record), expectedRevision } },
        'snapshot',
      ),
    async getBrowserReview(browserId: string, reviewRevision: number): Promise<string> {
      const reply = await service.request({ getBrowserReview: { browserId, reviewRevision } })
      // Here a missing document is an error, as an empty one would pass for a review.
      if (reply.browserReviewJson === undefined) throw new Error('Missing browser review document.')
      return reply.browserReviewJson
    },

    saveBrowserProfiles: (record: object, expectedRevision: number) =>
      service.change(
        { saveBrowserProfiles: { recordJson: JSON.stringify(record), expectedRevision } },
        'snapshot',
      ),
    // The mode is sent as its position in `PROFILE_LEASE_MODES`, so reordering that list would
    // change the number that goes out for a mode.
    acquireBrowserProfile: (
      profileKey: string,
      clientId: string,
      clientName: string,
      mode: ProfileLeaseMode,
    ) =>
      service.change(
        {
          acquireBrowserProfile: {
            profileKey,
            clientId,
            clientName,
            mode: PROFILE_LEASE_MODES.indexOf(mode),
          },
        },
        'snapshot',
      ),
    releaseBrowserProfile: (profileKey: string, clientId: string) =>
      service.change({ releaseBrowserProfile: { profileKey, clientId } }, 'snapshot'),

    /** The stored sign-ins of a profile that this client holds. */
    async readBrowserProfileSnapshot(
      profileKey: string,
      clientId: string,
    ): Promise<{ content: Uint8Array; revision: number }> {
      const parts: Uint8Array[] = []
      let offset = 0
      // With a total of 10 bytes in pieces of 6 and 4, the offset goes from 0 to 6 to 10, and the
      // second round returns. A total of 0 returns in the first round.
      while (true) {
        const chunk = await service.read(
          { readBrowserProfileSnapshot: { profileKey, clientId, offset } },
          'browserProfileSnapshotChunk',
        )
        const totalSize = Number(chunk.totalSize)
        // A size that is not a number fails both comparisons and is refused too.
        const isSound = totalSize >= 0 && totalSize <= LARGEST_SIGN_INS_BYTES
        // An empty piece before the end would leave the offset where it is, and the loop would
        // never finish.
        if (!isSound || (offset < totalSize && chunk.content.length === 0)) {
          throw new Error('Service returned an invalid sign-in snapshot.')
        }
        // Uncopied, it would keep the whole message that it came in.
        parts.push(new Uint8Array(chunk.content))
        offset += chunk.content.length
        if (offset >= totalSize) return { content: Buffer.concat(parts), revision: Number(chunk.revision) }
      }
    },
    async writeBrowserProfileSnapshot(
      profileKey: string,
      clientId: string,
      content: Uint8Array,
    ): Promise<void> {
      let offset = 0
      do {
        // This is a view and not a copy, so the caller must leave the content unchanged until the
        // promise settles.
        const slice = content.subarray(offset, offset + FILE_CHUNK_BYTES)
        // With pieces of 4 bytes, content of 8 goes out at the offsets 0 and 4, and the second
        // piece already carries `eof`. Empty content still sends one empty piece with `eof`, since
        // the loop tests its condition last.
        const eof = offset + slice.length === content.length
        await service.perform({
          writeBrowserProfileSnapshot: { profileKey, clientId, offset, content: slice, eof },
        })
        offset += slice.length
      } while (offset < content.length)
    },
  }
}
