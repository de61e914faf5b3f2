import type { ReactNode } from 'react'
import { shortcutLabel } from '../../kit/keys/shortcut-label'
import './start-state.css'

interface StartStateProps {
  detail: string
  /** Buttons, the primary one first. */
  actions: ReactNode
  shortcuts: readonly { label: string; binding: string }[]
}

/** Stands on an empty stage and tells how to begin. */
export function StartState({ detail, actions, shortcuts }: StartStateProps) {
  return (
    <div className="start-state">
      <img src="/mark.svg" width={32} height={32} alt="" />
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
