import { Ban } from 'lucide-react'
import type { WorkflowNodeStatus } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-status-icon.css'

/** How a run or a step stands. Words beside it say the same. */
export function WorkflowStatusIcon({ status }: { status: WorkflowNodeStatus | null | undefined }) {
  const { t } = useTranslator()
  if (status === 'cancelled') {
    return <Ban className="workflows-status-icon" role="img" aria-label={t('workflows.status.cancelled')} />
  }
  return <i className={`workflows-status-dot status-${status ?? 'none'}`} aria-hidden />
}
