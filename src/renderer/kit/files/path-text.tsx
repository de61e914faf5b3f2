import './path-text.css'

/** A path on one line. It gives up its folders first, and its last name last. */
export function PathText({ path }: { path: string }) {
  const nameStart = path.lastIndexOf('/') + 1

  return (
    <span className="path">
      {nameStart > 0 && <span>{path.slice(0, nameStart)}</span>}
      <b>{path.slice(nameStart)}</b>
    </span>
  )
}
