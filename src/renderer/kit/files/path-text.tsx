import { withUnseenShown } from '../../../domain/prompts/quoted'
import './path-text.css'

/** A path on one line. It gives up its folders first, and its last name last. */
export function PathText({ path }: { path: string }) {
  const line = withUnseenShown(path.replaceAll('\n', '↵'))
  const nameStart = line.lastIndexOf('/') + 1

  return (
    <span className="path">
      {nameStart > 0 && <span>{line.slice(0, nameStart)}</span>}
      <b>{line.slice(nameStart)}</b>
    </span>
  )
}
