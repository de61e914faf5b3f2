import { lazy, Suspense } from 'react'
import './markdown.css'

const ReadMessage = lazy(async () => ({ default: (await import('./read-message')).ReadMessage }))

/** A message in GitHub's Markdown, from anyone. It is there at once, as it was written until it has been read. */
export function Markdown({ text }: { text: string }) {
  // A button below it must not move away just when it is pressed.
  const asWritten = <p>{text}</p>

  return (
    <div className="markdown is-compact">
      <Suspense fallback={asWritten}>
        <ReadMessage key={text} text={text} asWritten={asWritten} />
      </Suspense>
    </div>
  )
}
