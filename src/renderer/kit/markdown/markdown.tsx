import { lazy, Suspense } from 'react'
import type { MarkdownProps } from './formatted-markdown'
import './markdown.css'

const FormattedMarkdown = lazy(async () => ({
  default: (await import('./formatted-markdown')).FormattedMarkdown,
}))

/**
 * GitHub's Markdown, from anyone: HTML is never drawn, links are text and images their alternative text, unless the
 * caller draws them.
 */
export function Markdown(props: MarkdownProps) {
  // A button below it must not move away just when it is pressed.
  const asWritten = props.compact && (
    <div className="markdown is-compact">
      <p>{props.text}</p>
    </div>
  )

  return (
    <Suspense fallback={asWritten}>
      <FormattedMarkdown {...props} />
    </Suspense>
  )
}
