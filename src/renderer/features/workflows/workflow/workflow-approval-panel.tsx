import { ShieldQuestionMark } from 'lucide-react'
import { useMemo } from 'react'
import { diffLines } from '../../../../domain/workflows/line-diff'
import type { WorkflowDetail } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-approval-panel.css'

interface WorkflowApprovalPanelProps {
  detail: WorkflowDetail
  busy: boolean
  onApprove: () => void
}

/** What an agent has changed or asked for, until the user agrees. */
export function WorkflowApprovalPanel({ detail, busy, onApprove }: WorkflowApprovalPanelProps) {
  const { t } = useTranslator()
  const isChanged = detail.approval === 'pending'

  return (
    <section className="workflow-approval">
      <ShieldQuestionMark />
      <div>
        <h3>{t(isChanged ? 'workflows.approval.changedTitle' : 'workflows.approval.enableTitle')}</h3>
        <p>{t(isChanged ? 'workflows.approval.changedBody' : 'workflows.approval.enableBody')}</p>
      </div>
      <button type="button" className="button" disabled={busy || !detail.valid} onClick={onApprove}>
        {t(detail.enableRequested ? 'workflows.approval.approveAndEnable' : 'workflows.approval.approve')}
      </button>
      {isChanged && <DefinitionDiff before={detail.approvedSource ?? ''} after={detail.source} />}
    </section>
  )
}

const MARKS = { same: '  ', removed: '- ', added: '+ ' }

function DefinitionDiff({ before, after }: { before: string; after: string }) {
  const { t } = useTranslator()
  const lines = useMemo(() => diffLines(before, after), [before, after])

  return (
    <section className="code-block workflow-diff" aria-label={t('workflows.approval.changedTitle')} lang="en">
      {lines.map(({ kind, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one difference never move
        <span key={index} className={`is-${kind}`}>
          {`${MARKS[kind]}${text}\n`}
        </span>
      ))}
    </section>
  )
}
