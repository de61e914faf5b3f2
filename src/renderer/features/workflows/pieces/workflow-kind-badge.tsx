/*
 * Shows the kind of a step as an icon with a spoken label, falling back to the terminal icon and
 * the raw kind.
 */
import { Bot, SquareTerminal, Workflow } from 'lucide-react'
import type { WorkflowNodeKind } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import './workflow-kind-badge.css'

const ICONS = { agent: Bot, shell: SquareTerminal, builtin: Workflow }

/** A newer service may know kinds that have no name here. */
export function WorkflowKindBadge({ kind }: { kind: WorkflowNodeKind }) {
  const { t } = useTranslator()
  // Looks at own keys only, so a kind such as 'toString' does not pass as known through the
  // prototype.
  const isKnown = Object.hasOwn(ICONS, kind)
  const Icon = isKnown ? ICONS[kind] : SquareTerminal
  const label = isKnown ? t(`workflows.editor.kinds.${kind}`) : kind
  return <Icon className={`workflows-kind-icon kind-${kind}`} role="img" aria-label={label} />
}
