/*
 * Turns an agent's kind into an icon with a style class and a tooltip. Any string is accepted: an
 * unknown kind gets the robot, and one without a display name gets the general tooltip.
 */
import { Bot, MousePointerClick, Sparkle } from 'lucide-react'
import { agentDisplayName } from '../../../domain/agents/agent-catalog'
import { useTranslator } from '../localization/use-translator'
import { classNames } from '../look/class-names'
import { AgyMark, ClaudeMark, CodexMark } from './agent-marks'
import './agent-kind-icon.css'

interface AgentKindIconProps {
  /** As the service reports it, which may be one that this client does not know. */
  kind: string
  /** The size for lists within small text. */
  compact?: boolean
}

export function AgentKindIcon({ kind, compact = false }: AgentKindIconProps) {
  const { t } = useTranslator()
  return (
    <span
      className={classNames(`agent-kind-icon kind-${agentKindClass(kind)}`, { 'is-compact': compact })}
      title={agentDisplayName(kind) || t('agents.fallbackName')}
    >
      {iconOf(kind, compact ? 14 : 16)}
    </span>
  )
}

/**
 * "cursor-agent" is shortened to "cursor" and an empty kind becomes "unknown"; others pass
 * unchanged, so "claude" gives the class `kind-claude`.
 */
function agentKindClass(kind: string): string {
  return kind === 'cursor-agent' ? 'cursor' : kind || 'unknown'
}

/**
 * Only the three marks use the size. The lucide icons keep their default unless a style sheet sets
 * another.
 */
function iconOf(kind: string, size: number) {
  switch (kind) {
    case 'claude':
      return <ClaudeMark size={size} />
    case 'codex':
      return <CodexMark size={size} />
    case 'agy':
      return <AgyMark size={size} />
    case 'cursor-agent':
      return <MousePointerClick />
    case 'gemini':
      return <Sparkle />
    default:
      return <Bot />
  }
}
