/*
 * Wraps the code editor for a definition's text, loading its module on the first render and
 * showing nothing until that is there.
 */
import { lazy, Suspense } from 'react'

/**
 * React's lazy expects a default export, so the named one is handed over as such.
 */
const CodeEditor = lazy(async () => ({
  default: (await import('../../../kit/editor/code-editor')).CodeEditor,
}))

interface WorkflowYamlEditorProps {
  value: string
  onChange: (value: string) => void
}

export function WorkflowYamlEditor({ value, onChange }: WorkflowYamlEditorProps) {
  return (
    <div className="workflow-yaml-editor">
      <Suspense>
        <CodeEditor path="workflow.yaml" text={value} onChange={text => onChange(text.toString())} />
      </Suspense>
    </div>
  )
}
