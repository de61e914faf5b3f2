/*
 * Draws the start screen from what it is given: the product's mark and name, a line of detail, the
 * buttons and a list of shortcuts. It reads no state, so its caller decides what is offered.
 */
import type { ReactNode } from 'react'
import { shortcutLabel } from '../../kit/keys/shortcut-label'
import { ProductMark } from '../../kit/look/product-mark'
import './start-state.css'

interface StartStateProps {
  detail: string
  /** Buttons, the primary one first. */
  actions: ReactNode
  /**
   * Labels must differ within one list, as they serve as React keys. The binding is turned into
   * readable text by `shortcutLabel`.
   */
  shortcuts: readonly { label: string; binding: string }[]
}

/** Stands on an empty stage and tells how to begin. */
export function StartState({ detail, actions, shortcuts }: StartStateProps) {
  return (
    <div className="start-state">
      <ProductMark size={32} />
      <h1>Quillfen</h1>
      <p>{detail}</p>
      <div className="start-state-actions">{actions}</div>
      <dl className="start-state-shortcuts">
        {shortcuts.map(({ label, binding }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              <kbd>{shortcutLabel(binding)}</kbd>
            </dd>
          </div>
        ))}
      </dl>
    </div>
  )
}
