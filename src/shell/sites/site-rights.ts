import type { SiteGrant, SiteRight } from '../browser-page'
import type { SiteWish } from '../page/site-messages'
import { lendRights } from './lend-rights'

/** Which rights an answer to each of Chromium's questions gives. */
const RIGHTS_OF = {
  media: ['microphone', 'camera'],
  geolocation: ['location'],
} as const satisfies Record<SiteWish['permission'], readonly SiteRight[]>

/** What the documents of one browser page may do. Whatever nobody has granted is refused. */
export class SiteRights {
  #grants: readonly SiteGrant[] = []

  grant(grants: readonly SiteGrant[]): void {
    this.#grants = grants
  }

  originsWith(right: SiteRight): string[] {
    return this.#grants.filter(({ allow }) => allow.includes(right)).map(({ origin }) => origin)
  }

  /** `decide` tells the site. A frame never gets what was granted to the page around it. */
  async answer(
    { origin, isOfTop, permission }: SiteWish,
    decide: (isAllowed: boolean) => Promise<unknown>,
  ): Promise<void> {
    const granted = () => RIGHTS_OF[permission].filter(right => this.originsWith(right).includes(origin))
    const rights = isOfTop ? granted() : []
    if (rights.length === 0) await decide(false)
    // Another site may be asking, and the user may change the grants meanwhile.
    else await lendRights(rights, () => decide(granted().join() === rights.join()))
  }
}
