import type { SiteGrant, SiteRight } from '../browser-page'
import type { SiteWish } from '../page/site-messages'
import { type DeviceRight, lendRights } from './lend-rights'

const DEVICES: readonly DeviceRight[] = ['microphone', 'camera']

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
    { origin, isOfTop }: SiteWish,
    decide: (isAllowed: boolean) => Promise<unknown>,
  ): Promise<void> {
    const granted = () => DEVICES.filter(right => this.originsWith(right).includes(origin))
    const rights = isOfTop ? granted() : []
    if (rights.length === 0) await decide(false)
    // Another site may be asking, and the user may change the grants meanwhile.
    else await lendRights(rights, () => decide(granted().join() === rights.join()))
  }
}
