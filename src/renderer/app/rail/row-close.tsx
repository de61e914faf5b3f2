import './row-close.css'

interface RowCloseProps {
  className: string
  label: string
  onClose: () => void
}

/** The button at the end of a row that closes what the row stands for. */
export function RowClose({ className, label, onClose }: RowCloseProps) {
  return (
    <button
      type="button"
      className={`row-close ${className}`}
      aria-label={label}
      onPointerDown={press => press.stopPropagation()}
      onClick={onClose}
    >
      ×
    </button>
  )
}
