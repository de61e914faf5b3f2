/** What a text in an address bar means. The address of a search is that of its results. */
export type BrowserInput = { kind: 'url'; url: string } | { kind: 'search'; query: string; url: string }

const SEARCH_URL = 'https://www.google.com/search?q='

const WEB_ADDRESS = /^https?:\/\/\S+$/i
/** What may follow a host: a port, and anything behind the first sign that ends it. */
const LOCAL_HOST = /^(?:localhost|127(?:\.\d{1,3}){3}|\[::1\])(?::\d{1,5})?(?:[/?#]|$)/i
const IPV4_HOST = /^\d{1,3}(?:\.\d{1,3}){3}(?::\d{1,5})?(?:[/?#]|$)/
const HOST_WITH_PORT = /^[a-z\d](?:[a-z\d-]*[a-z\d])?:\d{1,5}(?:[/?#]|$)/i
const DOMAIN = /^(?:[\p{L}\p{N}](?:[\p{L}\p{N}-]*[\p{L}\p{N}])?\.)+\p{L}{2,63}\.?(?::\d{1,5})?(?:[/?#]\S*)?$/u

export function resolveBrowserInput(typed: string): BrowserInput {
  const text = typed.trim()
  if (text === '' || text.toLowerCase() === 'about:blank') return { kind: 'url', url: 'about:blank' }
  if (text.startsWith('?')) return searchFor(text.slice(1))
  if (WEB_ADDRESS.test(text)) return { kind: 'url', url: text }
  if (/\s/.test(text)) return searchFor(text)
  if ([LOCAL_HOST, IPV4_HOST, HOST_WITH_PORT].some(host => host.test(text))) {
    return { kind: 'url', url: `http://${text}` }
  }
  return DOMAIN.test(text) ? { kind: 'url', url: `https://${text}` } : searchFor(text)
}

export function browserSearchURL(query: string): string {
  // Half a character, which a paste may bring, cannot be encoded.
  return SEARCH_URL + encodeURIComponent(query.trim().replace(/\p{Surrogate}/gu, '\ufffd'))
}

function searchFor(query: string): BrowserInput {
  return { kind: 'search', query: query.trim(), url: browserSearchURL(query) }
}
