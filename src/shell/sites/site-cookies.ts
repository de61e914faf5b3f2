import type { Cookie } from '../cookie'
import type { Off } from '../subscription'
import type { SitePage } from './site-page'

const LOOK_EVERY_MS = 3000

/** All cookies of the page's partition, whichever site they belong to. */
export async function readCookies({ target }: SitePage): Promise<Cookie[]> {
  const { cookies } = await target.session.send('Network.getAllCookies')
  return cookies.map(({ expires, ...cookie }) => ({ ...cookie, ...(expires > 0 && { expires }) }))
}

export async function addCookies(page: SitePage, cookies: readonly Cookie[]): Promise<void> {
  const there = new Set((await readCookies(page)).map(identityOf))
  const missing = cookies.filter(cookie => !there.has(identityOf(cookie)))
  for (const { domain, ...cookie } of missing) {
    const host = domain.replace(/^\./, '')
    await page.target.session
      .send('Network.setCookie', {
        ...cookie,
        url: `${cookie.secure ? 'https' : 'http'}://${host}${cookie.path}`,
        // Any domain, even its own, would make it a cookie of the subdomains, too.
        ...(host !== domain && { domain }),
        // The site may be reached by another scheme and port than this address has.
        sourceScheme: 'Unset',
        sourcePort: -1,
      })
      .catch(() => {})
  }
}

function identityOf({ name, domain, path, partitionKey }: Cookie): string {
  return JSON.stringify([name, domain, path, partitionKey?.topLevelSite])
}

/** The protocol tells of no changes. Without a page there are none. */
export function watchCookies(somePage: () => SitePage | undefined, changed: () => void): Off {
  let known = ''
  const look = async () => {
    const page = somePage()
    const cookies = page && JSON.stringify(await readCookies(page))
    if (cookies === undefined || cookies === known) return
    known = cookies
    changed()
  }
  // The page may end at any moment.
  const timer = setInterval(() => look().catch(() => {}), LOOK_EVERY_MS)
  return () => clearInterval(timer)
}
