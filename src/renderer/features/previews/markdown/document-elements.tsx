import { type ComponentProps, isValidElement, type MouseEvent, type ReactNode, useContext } from 'react'
import type { Components } from 'react-markdown'
import { headingSlug, markdownLinkTarget } from '../../../../domain/previews/markdown-links'
import { openDocumentLink } from '../../../model/machines/open-machine-link'
import { MarkdownDocument } from './markdown-document'
import { MarkdownImage } from './markdown-image'

const HEADINGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const

/** How a document draws what leads elsewhere. Always the same, so that images are not read again at every change. */
export const DOCUMENT_ELEMENTS: Components = {
  ...Object.fromEntries(
    HEADINGS.map(Level => [
      Level,
      ({ children }: { children?: ReactNode }) => (
        <Level id={headingSlug(childrenText(children))}>{children}</Level>
      ),
    ]),
  ),
  a: MarkdownLink,
  img: ({ src, alt }) => <MarkdownImage address={typeof src === 'string' ? src : ''} description={alt} />,
}

function MarkdownLink({ href = '', title, id, children }: ComponentProps<'a'>) {
  const { documentPath, onOpenPath, onError } = useContext(MarkdownDocument)
  const target = markdownLinkTarget(href, documentPath)
  if (target.kind === 'unsupported') return children

  const follow = (click: MouseEvent) => {
    click.preventDefault()
    if (target.kind === 'external') openDocumentLink(target.url).catch(onError)
    else if (target.kind === 'file') onOpenPath(target.path)
    else showHeading(click.currentTarget.closest('.markdown-page')!, target.id)
  }
  return (
    <a href={href} id={id} title={title} onClick={follow}>
      {children}
    </a>
  )
}

/** In this document. Others may have the same headings. */
function showHeading(rendered: Element, id: string): void {
  rendered.querySelector(`[id="${CSS.escape(id)}"]`)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
}

function childrenText(children: ReactNode): string {
  if (Array.isArray(children)) return children.map(childrenText).join('')
  if (typeof children === 'string' || typeof children === 'number') return String(children)
  return isValidElement<{ children?: ReactNode }>(children) ? childrenText(children.props.children) : ''
}
