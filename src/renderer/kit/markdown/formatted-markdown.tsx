import { memo } from 'react'
import ReactMarkdown, { type Components } from 'react-markdown'
import { classNames } from '../look/class-names'
import { markdownPlugins } from './markdown-plugins'

export interface MarkdownProps {
  text: string
  /** For a message in a small place: headings are no larger than the text, and what looks like HTML is text. */
  compact?: boolean
  /** Draws elements in another way. Addresses arrive as written, and are for `a` and `img` to judge. */
  components?: Components
}

const INERT: Components = {
  a: ({ href, children }) => (
    <span className="markdown-link" title={href}>
      {children}
    </span>
  ),
  img: ({ alt }) => alt,
  // The only ones are those of task lists, which cannot be pressed.
  input: ({ checked }) => <input type="checkbox" ref={nameByItem} checked={checked} disabled />,
}

function nameByItem(box: HTMLInputElement | null): void {
  if (box) box.ariaLabel = box.closest('li')!.textContent.trim()
}

export const FormattedMarkdown = memo(({ text, compact = false, components }: MarkdownProps) => (
  <div className={classNames('markdown', { 'is-compact': compact })}>
    <ReactMarkdown
      remarkPlugins={markdownPlugins}
      skipHtml={!compact}
      urlTransform={address => address}
      components={{ ...INERT, ...components }}
    >
      {text}
    </ReactMarkdown>
  </div>
))
