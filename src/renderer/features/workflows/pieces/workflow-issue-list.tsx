import { CircleAlert } from 'lucide-react'
import type { WorkflowIssue } from '../../../../domain/workflows/workflow-records'
import './workflow-issue-list.css'

/** What is wrong with a definition, and where. */
export function WorkflowIssueList({ issues }: { issues: readonly WorkflowIssue[] }) {
  if (issues.length === 0) return null

  return (
    <ul className="workflows-issues">
      {issues.map(({ path, message }) => (
        <li key={`${path} ${message}`}>
          <CircleAlert />
          <span>
            {path && <code>{path}</code>} {message}
          </span>
        </li>
      ))}
    </ul>
  )
}
