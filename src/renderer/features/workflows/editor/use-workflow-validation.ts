import { useEffect, useState } from 'react'
import type { WorkflowValidation } from '../../../../domain/workflows/workflow-records'

const PAUSE_MS = 300

/** What the service says of a definition that is being typed. The last answer stays until there is a newer one. */
export function useWorkflowValidation(name: string, source: string): WorkflowValidation | null {
  const [validation, setValidation] = useState<WorkflowValidation | null>(null)
  useEffect(() => {
    let isWanted = true
    const validate = async () => {
      const answer = await quilfen.workflow('validate', { name, source }).catch(() => null)
      if (answer && isWanted) setValidation(answer)
    }
    const timer = setTimeout(validate, PAUSE_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [name, source])
  return validation
}
