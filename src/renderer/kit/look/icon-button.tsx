import type { ComponentProps } from 'react'

interface IconButtonProps extends ComponentProps<'button'> {
  /** What it does. It also stands beside the pointer, unless there is another title. */
  label: string
}

/** A button that shows only an icon. */
export function IconButton({ label, className = '', ...button }: IconButtonProps) {
  return (
    <button
      type="button"
      className={`icon-button ${className}`}
      title={label}
      aria-label={label}
      {...button}
    />
  )
}
