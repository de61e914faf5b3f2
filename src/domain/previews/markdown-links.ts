/*
 * Sorts a link by its beginning into a fragment, a web address, a file or something unsupported,
 * and resolves file links against the document's folder. Headings get their ids here too, by a
 * separate path.
 */
import { cleanFilePath } from '../files/paths'
import { parseWebAddress } from '../web-address'

export type MarkdownLinkTarget =
  | { kind: 'fragment'; id: string }
  | { kind: 'external'; url: string }
  | { kind: 'file'; path: string; id?: string }
  | { kind: 'unsupported' }

const UNSUPPORTED: MarkdownLinkTarget = { kind: 'unsupported' }

/** Where a link in a document leads. */
export function markdownLinkTarget(link: string, documentPath: string): MarkdownLinkTarget {
  const text = link.trim()
  if (text.startsWith('#')) return { kind: 'fragment', id: safeDecodeURIComponent(text.slice(1)) }
  if (/^https?:\/\//i.test(text)) return { kind: 'external', url: text }
  if (/^file:/i.test(text)) return parseFileURL(text)
  // Must come after the tests for web and file addresses, which this pattern matches as well.
  if (/^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(text)) return UNSUPPORTED
  // Cut before decoding, so that an escaped %23 or %3F stays part of the file's name.
  const path = safeDecodeURIComponent(text.replace(/[?#].*$/s, ''))
  const id = safeDecodeURIComponent(text.replace(/^[^#]*#?/, ''))
  return path === '' ? UNSUPPORTED : { kind: 'file', path: resolveLinkPath(documentPath, path), id }
}

/** The id under which links find a heading. */
export function headingSlug(text: string): string {
  // Signs go before blanks and dashes are joined, so "a & b" becomes "a-b" and not "a--b".
  return text
    .trim()
    .toLocaleLowerCase()
    .replace(/[^\p{L}\p{N}\s-]/gu, '')
    .replace(/[\s-]+/g, '-')
    .replace(/^-|-$/g, '')
}

function parseFileURL(text: string): MarkdownLinkTarget {
  const address = parseWebAddress(text)
  const isHere = address?.protocol === 'file:' && ['', 'localhost'].includes(address.host)
  return isHere ? { kind: 'file', path: safeDecodeURIComponent(address.pathname) } : UNSUPPORTED
}

function resolveLinkPath(documentPath: string, link: string): string {
  // Runs on decoded text, so %5C separates folders too.
  const path = link.replaceAll('\\', '/')
  const folder = documentPath.slice(0, documentPath.lastIndexOf('/') + 1)
  return cleanFilePath(path.startsWith('/') ? path : folder + path)
}

/** Text with a broken escape stays as it is. */
function safeDecodeURIComponent(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
