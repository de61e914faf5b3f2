import { type ComponentProps, type MouseEvent, useContext } from 'react'
import { headingSlug, markdownLinkTarget } from '../../../../domain/previews/markdown-links'
import { useTranslator } from '../../../kit/localization/use-translator'
import { scrollBehavior } from '../../../kit/look/calm'
import { childrenText } from '../../../kit/markdown/children-text'
import type { MarkdownElements } from '../../../kit/markdown/draw-markdown'
import { openDocumentLink } from '../../../model/machines/open-machine-link'
import { MarkdownDocument } from './markdown-document'
import { MarkdownImage } from './markdown-image'

const HEADINGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const

/** How a document draws what leads elsewhere. Always the same, so that images are not read again at every change. */
export const DOCUMENT_ELEMENTS: MarkdownElements = {
  ...Object.fromEntries(
    HEADINGS.map(Level => [
      Level,
      ({ id, children }: ComponentProps<'h1'>) => (
        <Level id={headingSlug(childrenText(children))}>
          {id === 'footnote-label' ? <FootnotesTitle /> : children}
        </Level>
      ),
    ]),
  ),
  a: MarkdownLink,
  img: ({ src, alt }) => <MarkdownImage address={typeof src === 'string' ? src : ''} description={alt} />,
}

/** For a part that is followed by others. The only sections are those with footnotes. */
export const PART_ELEMENTS: MarkdownElements = { ...DOCUMENT_ELEMENTS, section: () => null }

/** For the part with the footnotes. Only what refers to one is raised. */
export const FOOTNOTE_ELEMENTS: MarkdownElements = { ...DOCUMENT_ELEMENTS, sup: () => null }

function FootnotesTitle() {
  const { t } = useTranslator()
  return t('files.markdown.footnotes')
}

function MarkdownLink({ href = '', title, id, children }: ComponentProps<'a'>) {
  const { documentPath, onOpenPath, onError, footnotes } = useContext(MarkdownDocument)
  const target = markdownLinkTarget(href, documentPath)
  if (target.kind === 'unsupported') return children
  const footnote = target.kind === 'fragment' ? footnotes.get(target.id) : undefined

  const follow = (click: MouseEvent) => {
    click.preventDefault()
    if (target.kind === 'external') openDocumentLink(target.url).catch(onError)
    else if (target.kind === 'file') onOpenPath(target.path, target.id ? { heading: target.id } : undefined)
    else showHeading(click.currentTarget.closest('.markdown-page')!, target.id)
  }
  return (
    <a href={href} id={id} title={title} onClick={follow}>
      {/* Each part counts its own from one. */}
      {footnote ?? children}
    </a>
  )
}

/**
 * In this document, also when that part of it is drawn later, and there it stays while pictures above it get their
 * sizes, unless the user has done something else by then. Other documents may have the same headings. Most links have
 * their ids from GitHub, which keeps more signs, and numbers equal ones.
 */
export function showHeading(rendered: Element, id: string): void {
  const find = (known: string, before = 0) => rendered.querySelectorAll(`[id="${CSS.escape(known)}"]`)[before]
  const [, repeated = '', before] = /^(.+)-(\d+)$/.exec(id) ?? []
  const show = () => {
    const heading = find(id) ?? find(headingSlug(id)) ?? find(headingSlug(repeated), Number(before))
    heading?.scrollIntoView({ behavior: scrollBehavior(), block: 'start' })
  }
  const changes = new MutationObserver(show)
  const stay = new AbortController()
  stay.signal.addEventListener('abort', () => changes.disconnect())
  for (const act of ['pointerdown', 'keydown', 'wheel']) {
    window.addEventListener(act, () => stay.abort(), { capture: true, signal: stay.signal })
  }
  changes.observe(rendered, { childList: true, subtree: true, attributeFilter: ['width'] })
  show()
}
