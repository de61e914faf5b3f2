import type { Cookie } from '../cookie'
import type { Off } from '../subscription'
import type { SitePage } from './site-page'

const LOOK_EVERY_MS = 3000

/** All cookies of the page's partition, whichever site they belong to. */
export async function readCookies({ target }: SitePage): Promise<Cookie[]> {
  const { cookies } = await target.session.send('Network.getAllCookies')
  return cookies.map(({ expires, ...cookie }) => ({ ...cookie, ...(expires > 0 && { expires }) }))
}

export async function setCookies({ target }: SitePage, cookies: readonly Cookie[]): Promise<void> {
  for (const { domain, ...cookie } of cookies) {
    const host = domain.replace(/^\./, '')
    await target.session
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
