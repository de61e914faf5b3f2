/*
 * Lists issues with their place in the definition, or renders nothing if there are none. An issue
 * with a fault code gets translated text filled with its values; without one, its own message is
 * shown as it came.
 */
import { CircleAlert } from 'lucide-react'
import type { WorkflowIssue } from '../../../../domain/workflows/workflow-records'
import type { TextKey } from '../../../../locales/text-key'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-issue-list.css'

/** What is wrong with a definition, and where. */
export function WorkflowIssueList({ issues }: { issues: readonly WorkflowIssue[] }) {
  const { t } = useTranslator()
  if (issues.length === 0) return null

  // The key joins path and message, since one path can have several issues.
  return (
    <ul className="workflows-issues">
      {issues.map(({ path, message, fault, values }) => (
        <li key={`${path} ${message}`}>
          <CircleAlert />
          <span>
            {path && <code>{path}</code>}{' '}
            {fault ? t(`workflows.faults.${fault}` as TextKey, values) : message}
          </span>
        </li>
      ))}
    </ul>
  )
}
