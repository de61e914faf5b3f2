import { lazy, Suspense } from 'react'
import type { MarkdownProps } from './formatted-markdown'

const FormattedMarkdown = lazy(async () => ({
  default: (await import('./formatted-markdown')).FormattedMarkdown,
}))

/**
 * GitHub's Markdown, from anyone: HTML is never drawn, links are text and images their alternative text, unless the
 * caller draws them.
 */
export function Markdown(props: MarkdownProps) {
  return (
    <Suspense>
      <FormattedMarkdown {...props} />
    </Suspense>
  )
}
