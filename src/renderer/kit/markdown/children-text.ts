import { isValidElement, type ReactNode } from 'react'

/** What an element that is drawn from Markdown says. */
export function childrenText(children: ReactNode): string {
  if (Array.isArray(children)) return children.map(childrenText).join('')
  if (typeof children === 'string' || typeof children === 'number') return String(children)
  return isValidElement<{ children?: ReactNode }>(children) ? childrenText(children.props.children) : ''
}
