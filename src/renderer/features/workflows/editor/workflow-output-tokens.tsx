import { Braces } from 'lucide-react'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-output-tokens.css'

interface WorkflowOutputTokensProps {
  upstream: readonly string[]
  onInsert: (token: string) => void
}

/** References to what earlier steps give, ready to be put into a text. */
export function WorkflowOutputTokens({ upstream, onInsert }: WorkflowOutputTokensProps) {
  const { t } = useTranslator()
  if (upstream.length === 0) return null

  return (
    <div className="workflow-output-tokens">
      <span>{t('workflows.editor.step.insertOutput')}</span>
      {upstream.map(id => (
        <button
          key={id}
          type="button"
          className="button"
          // The text keeps the keyboard, and with it the place where the token goes.
          onMouseDown={press => press.preventDefault()}
          onClick={() => onInsert(`\${{ nodes.${id}.output }}`)}
        >
          <Braces />
          {id}
        </button>
      ))}
    </div>
  )
}
