import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { Announcements } from '../connections/announcements'
import type { RequestHandlers } from '../requests/requests'
import type { BrowserProfileList } from './browser-profile-list'
import type { OpenBrowserReview } from './browser-reviews'
import type { BrowserSessions } from './browser-sessions'

export function browserRequests(
  sessions: BrowserSessions,
  profiles: BrowserProfileList,
  announcements: Announcements,
  openReview: OpenBrowserReview,
  snapshot: () => ServiceSnapshot,
) {
  return {
    saveBrowserSession({ recordJson, expectedRevision }) {
      sessions.save(recordJson, expectedRevision)
      announcements.stateChanged()
      return { snapshot: snapshot() }
    },
    saveBrowserProfiles({ recordJson, expectedRevision }) {
      profiles.save(recordJson, expectedRevision)
      announcements.stateChanged()
      return { snapshot: snapshot() }
    },
    openBrowserReviewInUi: ({ paneId, url, openNew }) => openReview(paneId, url, openNew),
    getBrowserReview: ({ browserId, reviewRevision }) => ({
      browserReviewJson: sessions.review(browserId, reviewRevision),
    }),
  } satisfies Partial<RequestHandlers>
}
