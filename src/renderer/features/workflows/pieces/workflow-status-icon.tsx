import {
  Ban,
  Circle,
  CircleAlert,
  CircleArrowUp,
  CircleCheck,
  CircleDashed,
  CircleMinus,
  CircleX,
} from 'lucide-react'
import type { WorkflowNodeStatus } from '../../../../domain/workflows/workflow-records'
import './workflow-status-icon.css'

const SHAPES = {
  none: Circle,
  queued: CircleDashed,
  success: CircleCheck,
  failed: CircleX,
  interrupted: CircleAlert,
  upstream_failed: CircleArrowUp,
  cancelled: Ban,
  skipped: CircleMinus,
}

/** How a run or a step stands, told apart by shape as well as by colour. Words beside it say the same. */
export function WorkflowStatusIcon({ status }: { status: WorkflowNodeStatus | null | undefined }) {
  if (status === 'running') return <i className="workflows-running-dot" />
  const Shape = SHAPES[status ?? 'none']
  return <Shape className={`workflows-status-icon status-${status ?? 'none'}`} />
}
