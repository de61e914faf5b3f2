/*
 * Answers the browser requests of clients by handing them to the sessions, the profile list and
 * the continuing profiles. Requests that change shared state answer with a snapshot and have the
 * change announced to the others. Offsets, sizes and revisions of profile snapshots travel as text
 * and are converted here.
 */
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { Announcements } from '../connections/announcements'
import type { RequestHandlers } from '../requests/requests'
import { type BrowserProfileList, readProfileDocument } from './browser-profile-list'
import type { OpenBrowserReview } from './browser-reviews'
import type { BrowserSessions } from './browser-sessions'
import type { ContinuingProfiles } from './continuing-profiles'

export function browserRequests(
  sessions: BrowserSessions,
  profiles: BrowserProfileList,
  continuing: ContinuingProfiles,
  announcements: Announcements,
  openReview: OpenBrowserReview,
  snapshot: () => ServiceSnapshot,
) {
  // The caller gets a snapshot even if nothing has changed, but the announcement is spared then.
  const snapshotAfter = (hasChanged: boolean) => {
    if (hasChanged) announcements.stateChanged()
    return { snapshot: snapshot() }
  }

  return {
    saveBrowserSession({ recordJson, expectedRevision }) {
      sessions.save(recordJson, expectedRevision)
      return snapshotAfter(true)
    },
    async saveBrowserProfiles({ recordJson, expectedRevision }) {
      // Stands before the `try`, so an invalid document is refused without an announcement.
      const document = readProfileDocument(recordJson)
      try {
        // Comes before the save, so that a failure here leaves the stored list as it was. A stale
        // revision shows only after it.
        await continuing.prepare(document)
        profiles.save(document, expectedRevision)
        // Follows the stored value, which has the new revision, and not the client's document. If
        // this fails, the request does too, but the list stays saved.
        await continuing.follow(profiles.value)
        return { snapshot: snapshot() }
      } finally {
        // A refusal may have changed what is known of the key store.
        announcements.stateChanged()
      }
    },
    acquireBrowserProfile: ({ profileKey, clientId, clientName, mode }) =>
      snapshotAfter(continuing.acquire(profileKey, clientId, clientName, mode)),
    releaseBrowserProfile: ({ profileKey, clientId }) =>
      snapshotAfter(continuing.release(profileKey, clientId)),
    readBrowserProfileSnapshot: async ({ profileKey, clientId, offset }) => {
      // Each chunk comes with the total size and the revision, so the caller can compare them from
      // one chunk to the next.
      const { totalSize, revision, content } = await continuing.read(profileKey, clientId, Number(offset))
      return {
        browserProfileSnapshotChunk: { totalSize: String(totalSize), revision: String(revision), content },
      }
    },
    // Unlike acquiring and releasing, a written chunk is not announced from here, and its answer
    // is passed on as it is.
    writeBrowserProfileSnapshot: ({ profileKey, clientId, offset, content, eof }) =>
      continuing.write(profileKey, clientId, Number(offset), content, eof),
    openBrowserReviewInUi: ({ paneId, url, openNew }) => openReview(paneId, url, openNew),
    getBrowserReview: ({ browserId, reviewRevision }) => ({
      browserReviewJson: sessions.review(browserId, reviewRevision),
    }),
  } satisfies Partial<RequestHandlers>
}
