/*
 * Shows one skill with a cell for each provider, from which the skill is installed or removed. The
 * cells keep no state of their own: an installation or removal replaces the provider's status in
 * the management store, and the cells follow from that. While any operation runs, the buttons in
 * all cells are disabled.
 */
import { Check, Sparkles, X } from 'lucide-react'
import { agentShortName } from '../../../../../domain/agents/agent-catalog'
import {
  AGENT_INTEGRATION_PROVIDERS,
  type AgentIntegrationProvider,
  type AgentIntegrationSkill,
} from '../../../../../domain/agents/agent-integration'
import { launchAgentKind, launchAgentName } from '../../../../../domain/agents/launch-agents'
import { AgentKindIcon } from '../../../../kit/agents/agent-kind-icon'
import { AgentStatusIndicator } from '../../../../kit/agents/agent-status-indicator'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { IconButton } from '../../../../kit/look/icon-button'
import { installSkill, management, removeSkill } from '../operations'

export function ManagedSkillRow({
  skill,
  description,
}: {
  skill: AgentIntegrationSkill
  description: string
}) {
  return (
    <section className="managed-skill">
      <Sparkles />
      <div>
        <h4>{skill}</h4>
        <small>{description}</small>
      </div>
      {AGENT_INTEGRATION_PROVIDERS.map(provider => (
        <SkillCell key={provider} provider={provider} skill={skill} />
      ))}
    </section>
  )
}

interface SkillCellProps {
  provider: AgentIntegrationProvider
  skill: AgentIntegrationSkill
}

/** Installs the skill for one agent. Only the button behind it removes it again. */
function SkillCell({ provider, skill }: SkillCellProps) {
  const { t } = useTranslator()
  const name = agentShortName(launchAgentKind(provider))
  const busy = management.use(({ busy }) => busy)
  // A provider without a status counts as not having the skill. That is so before the first
  // refresh has read the statuses, as the list starts empty.
  const isInstalled = management.use(({ integrations }) =>
    integrations.some(status => status.provider === provider && status.installedSkills.includes(skill)),
  )

  // Once the skill is installed, the first button loses its handler but is not disabled for it, so
  // it can still take the focus and tell its pressed state. The progress sign depends on the same
  // provider and skill key under which the operation runs, so of all the disabled cells only the
  // one at work shows it.
  return (
    <span className="skill-cell">
      <button
        type="button"
        className="button"
        disabled={busy !== null}
        aria-label={`${name} · ${skill}`}
        aria-pressed={isInstalled}
        onClick={isInstalled ? undefined : () => installSkill(provider, skill)}
      >
        {busy === `${provider}:${skill}` ? (
          <AgentStatusIndicator state="WORKING" />
        ) : (
          <AgentKindIcon kind={launchAgentKind(provider)} compact />
        )}
        {name}
        {isInstalled && <Check />}
      </button>
      {isInstalled && (
        <IconButton
          label={t('agents.management.skills.remove', { skill, provider: launchAgentName(provider) })}
          disabled={busy !== null}
          onClick={() => removeSkill(provider, skill)}
        >
          <X />
        </IconButton>
      )}
    </span>
  )
}
