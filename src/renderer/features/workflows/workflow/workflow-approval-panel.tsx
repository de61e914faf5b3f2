import { ShieldQuestionMark } from 'lucide-react'
import { type MouseEvent, useLayoutEffect, useMemo, useRef } from 'react'
import { withUnseenShown } from '../../../../domain/prompts/quoted'
import { UNSEEN_MS } from '../../../../domain/unseen'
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
  const { approvedSource, source } = detail
  const isChanged = detail.approval === 'pending'
  const changedAt = useRef(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever the panel shows is new then
  useLayoutEffect(() => {
    changedAt.current = performance.now()
  }, [approvedSource, source])
  /** Only what somebody has had the time to see. */
  const approve = ({ timeStamp }: MouseEvent) => {
    if (timeStamp - changedAt.current > UNSEEN_MS) onApprove()
  }

  return (
    <section className="workflow-approval">
      <ShieldQuestionMark />
      <div>
        <h3>{t(isChanged ? 'workflows.approval.changedTitle' : 'workflows.approval.enableTitle')}</h3>
        <p>{t(isChanged ? 'workflows.approval.changedBody' : 'workflows.approval.enableBody')}</p>
      </div>
      <button type="button" className="button" disabled={busy || !detail.valid} onClick={approve}>
        {t(detail.enableRequested ? 'workflows.approval.approveAndEnable' : 'workflows.approval.approve')}
      </button>
      {isChanged && <DefinitionDiff before={approvedSource ?? ''} after={source} />}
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
          {`${MARKS[kind]}${withUnseenShown(text)}\n`}
        </span>
      ))}
    </section>
  )
}
