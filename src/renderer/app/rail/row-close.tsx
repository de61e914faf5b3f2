import { useTranslator } from '../../kit/localization/use-translator'
import './row-close.css'

interface RowCloseProps {
  className: string
  /** What the row stands for. */
  name: string
  onClose: () => void
}

/** The button at the end of a row that closes what the row stands for. */
export function RowClose({ className, name, onClose }: RowCloseProps) {
  const { t } = useTranslator()

  return (
    <button
      type="button"
      className={`row-close ${className}`}
      aria-label={t('app.sidebar.close', { name })}
      onPointerDown={press => press.stopPropagation()}
      onClick={onClose}
    >
      ×
    </button>
  )
}
