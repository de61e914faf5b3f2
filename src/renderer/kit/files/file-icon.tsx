import { useTranslator } from '../localization/use-translator'
import { fileIconFor } from './file-icon-for'
import './file-icon.css'

/** The same small icon wherever a file is named. The name may be a path. */
export function FileIcon({ name }: { name: string }) {
  const { t } = useTranslator()
  const icon = fileIconFor(name)
  if (icon.kind === 'glyph') return <icon.Icon className={`file-icon ${icon.className}`} />

  const { label, color, ink } = icon
  const title = typeof icon.title === 'string' ? icon.title : t(`files.fileTypes.${icon.title.generic}`)
  return (
    <span
      className={`file-icon file-language-badge ink-${ink} ${label.length > 2 ? 'is-wide' : ''}`}
      style={{ '--file-badge': color }}
      role="img"
      aria-label={title}
      title={title}
    >
      {label}
    </span>
  )
}
