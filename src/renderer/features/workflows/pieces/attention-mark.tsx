import './attention-mark.css'

/** Something here waits for the user. */
export function AttentionMark({ title, label = title }: { title?: string; label?: string }) {
  return (
    <b className="workflows-attention" role="img" title={title} aria-label={label}>
      !
    </b>
  )
}
